/** The system as the cloud knows it, such as `darwin-arm64`. */
export const platformName = `${process.platform}-${process.arch}`;
