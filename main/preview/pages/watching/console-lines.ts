const crash =
  /^Uncaught\b|Unhandled (?:promise )?rejection|\[页面崩溃\]|is not a function|Cannot read propert|undefined is not an object|\bis not defined\b|Maximum update depth|Invariant Violation|Element type is invalid|Rendered (?:more|fewer) hooks/i;
/** Parts of an app that only exist on a phone, and warnings that read like crashes. */
const excuse =
  /not (?:available|supported|implemented) (?:on|for) (?:the )?web|\bon web\b|web is not supported|ExpoModulesCore|NativeModule|requireNativeComponent|ResizeObserver loop|Download the React DevTools|^Warning:/i;

/** Whether a console line tells that a page's code broke. */
export const isCrashError = (text: string): boolean => crash.test(text) && !excuse.test(text);

const noise = new RegExp(
  [
    'favicon\\.ico',
    'React DevTools',
    'webpack-hmr',
    'ERR_ABORTED',
    'net::ERR_BLOCKED_BY_CLIENT',
    '\\[Fast Refresh\\]',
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

/** Whether a console or request line is one that development servers produce on every page. */
export const isConsoleNoise = (text: string): boolean => noise.test(text);
