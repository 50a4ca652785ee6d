const noisePattern = new RegExp(
  [
    String.raw`favicon\.ico`,
    'React DevTools',
    'webpack-hmr',
    'ERR_ABORTED',
    'net::ERR_BLOCKED_BY_CLIENT',
    String.raw`\[Fast Refresh\]`,
    'ResizeObserver loop',
    "Failed to execute 'measure' on 'Performance'",
    'cannot have a negative time stamp',
    "A tree hydrated but some attributes of the server rendered HTML didn't match",
    'Extra attributes from the server',
    'Warning: Prop `[^`]*` did not match',
    'Warning: Text content did not match',
    'Warning: Expected server HTML to contain',
    'suppressHydrationWarning',
  ].join('|'),
  'i',
);

/** Lines that development servers produce on every page. */
export const isConsoleNoise = (text: string): boolean => noisePattern.test(text);
