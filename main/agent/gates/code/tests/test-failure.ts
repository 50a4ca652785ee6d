const assertion = /AssertionError|Expected values to be|expected.*(to be|to equal)|actual:|ERR_ASSERTION/i;

const environment = new RegExp(
  [
    'ERR_MODULE_NOT_FOUND',
    'Cannot find (module|package)',
    'ERR_UNKNOWN_FILE_EXTENSION',
    'Unknown file extension',
    'ERR_UNSUPPORTED_',
    'ERR_REQUIRE_ESM',
    'ERR_IMPORT_ATTRIBUTE_',
    'ERR_INVALID_TYPESCRIPT_SYNTAX',
    'SyntaxError: (Cannot use import statement|Unexpected (token|identifier|reserved word)|Invalid or unexpected token|The requested module)',
    'react-native',
    'expo-modules',
    '(__DEV__|window|document|navigator|localStorage) is not defined',
    'TypeScript (enum|namespace|parameter property)',
    'x-strip-types',
    // A Node.js that is too old, or none at all.
    ': bad option: --',
    '(registerHooks|getBuiltinModule) is not a function',
    '^\\[could not start node',
  ].join('|'),
  'i',
);

/** Whether a test failed because it can't run in plain Node.js, which says nothing about the product. */
export const isEnvironmentFailure = (output: string): boolean =>
  !assertion.test(output) && environment.test(output);
