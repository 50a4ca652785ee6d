import { awaitInstaller } from '../../desktop/updates/install.ts';
import { bundledTools } from '../../main/toolchain/find-tools.ts';

/** Where things lie in the application's folder, and the files by which the system starts it. */
export interface Layout {
  folder: string;
  resources: string;
  starters: Record<string, string>;
}

const entry = 'app/main/start/installed.ts';

/**
 * Waits while an update replaces the application: its files would vanish as they are read. And Linux would keep what
 * long work has freed in up to eight heaps for each processor. Before macOS 12.3 `readlink` knows no `-f`.
 */
const shellStarter = (resources: string) => `#!/bin/sh
here=$(dirname "$(readlink -f "$0" 2>/dev/null || echo "$0")")
place=\${here%/Contents/MacOS}
${awaitInstaller}
export MALLOC_ARENA_MAX=2
exec "$here/${bundledTools(`${resources}/runtime`, 'linux').nodeBin}" "$here/${resources}/${entry}" "$@"
`;

const windowsPath = (path: string) => `"%~dp0resources\\${path.replaceAll('/', '\\')}"`;
const windowsStarter = `@start "" /min ${windowsPath(bundledTools('runtime', 'win32').nodeBin)} ${windowsPath(entry)} %*\r\n`;

// A script names no processor, and without one Apple's own Macs ask for Rosetta.
const processor = process.arch === 'x64' ? 'x86_64' : process.arch;
const infoList = (version: string) => `<?xml version="1.0" encoding="UTF-8"?>
<plist version="1.0">
<dict>
  <key>CFBundleName</key><string>Tova</string>
  <key>CFBundleIdentifier</key><string>com.velmora.tova</string>
  <key>CFBundleExecutable</key><string>Tova</string>
  <key>CFBundlePackageType</key><string>APPL</string>
  <key>LSArchitecturePriority</key><array><string>${processor}</string></array>
  <key>CFBundleShortVersionString</key><string>${version}</string>
</dict>
</plist>
`;

export function layoutFor(platform: NodeJS.Platform, version: string): Layout {
  if (platform === 'darwin') {
    return {
      folder: 'Tova.app',
      resources: 'Contents/Resources',
      starters: {
        'Contents/MacOS/Tova': shellStarter('../Resources'),
        'Contents/Info.plist': infoList(version),
      },
    };
  }
  return {
    folder: 'Tova',
    resources: 'resources',
    starters: platform === 'win32' ? { 'Tova.cmd': windowsStarter } : { tova: shellStarter('resources') },
  };
}
