/** What must be turned on for a bundle id at Apple before an app with that entitlement can be signed. */
export const portalCapabilities = [
  {
    type: 'USERNOTIFICATIONS_TIMESENSITIVE',
    entitlement: 'com.apple.developer.usernotifications.time-sensitive',
    label: 'Time Sensitive Notifications',
  },
  { type: 'APP_GROUPS', entitlement: 'com.apple.security.application-groups', label: 'App Groups' },
] as const;
