/** What an app's Android build will be. Each file is where that is decided, relative to the app's folder. */
export interface AndroidFacts extends BuildFacts {
  applicationId?: string;
  /** What decides the package name where none is written. */
  applicationIdBy?: string;
  idFile: string;
  versionCode?: number;
  /** What decides it where no number is written. */
  versionCodeBy?: string;
  versionFile: string;
}

/** All but its name and number. */
export interface BuildFacts {
  targetSdk?: number;
  /** What decides the target SDK where no number is written. */
  targetSdkBy?: string;
  targetSdkFile: string;
  /** Requested and not blocked, without their prefix. */
  permissions: string[];
  blocked: string[];
  permissionFile: string;
  /** The dependencies that bring photo or video permissions. */
  mediaFrom: string[];
  hasInternet: boolean;
  cleartextAllowed: boolean;
  /** `by` is what decides them where no picture is named. */
  icons: { missing: string[]; by?: string; files: string[] };
}
