/** The permissions that Google Play restricts, and how code that needs them looks. */

export interface PermissionGroup {
  kind: 'location' | 'contacts' | 'smsCallLog';
  permissions: readonly string[];
  use: RegExp;
}

export const backgroundLocationPermissions = ['ACCESS_BACKGROUND_LOCATION', 'FOREGROUND_SERVICE_LOCATION'];

export const permissionGroups: readonly PermissionGroup[] = [
  {
    kind: 'location',
    permissions: ['ACCESS_FINE_LOCATION', 'ACCESS_COARSE_LOCATION', ...backgroundLocationPermissions],
    use: /\b(?:(?:getCurrentPosition|watchPosition|getLastKnownPosition)(?:Async)?|requestForegroundPermissionsAsync|startLocationUpdatesAsync|startGeofencingAsync|getPositionStream|onLocationChanged)\b/,
  },
  {
    kind: 'contacts',
    permissions: ['READ_CONTACTS', 'WRITE_CONTACTS', 'GET_ACCOUNTS'],
    use: /\b(?:getContactsAsync|getContactByIdAsync|addContactAsync|updateContactAsync|removeContactAsync|getAllWithoutPhotos|getContactsMatchingString|getContacts|Contacts\.getAll)\b/,
  },
  {
    kind: 'smsCallLog',
    permissions: [
      'READ_SMS',
      'SEND_SMS',
      'RECEIVE_SMS',
      'RECEIVE_MMS',
      'RECEIVE_WAP_PUSH',
      'READ_CALL_LOG',
      'WRITE_CALL_LOG',
      'PROCESS_OUTGOING_CALLS',
      'READ_PHONE_NUMBERS',
    ],
    use: /\b(?:(?:SmsAndroid|CallLogs?)\.\w+|getInboxSms|getSentSms|getConversations|listenIncomingSms|sendSmsDirect|readSms)\b/,
  },
];

export const backgroundLocationUse =
  /\b(?:startLocationUpdatesAsync|startGeofencingAsync|requestBackgroundPermissionsAsync|enableBackgroundMode)\b/;

export const galleryUse =
  /\b(?:getAssetsAsync|getAlbums?Async|getAssetInfoAsync|getMomentsAsync|CameraRoll\.getPhotos|getAssetListPaged|getAssetPathList)\b|from\s*["']expo-media-library\/next["']/;

/** Those that belong to no group and are not about photos or videos. */
export const otherSensitivePermissions = [
  'QUERY_ALL_PACKAGES',
  'MANAGE_EXTERNAL_STORAGE',
  'REQUEST_INSTALL_PACKAGES',
  'USE_EXACT_ALARM',
  'SCHEDULE_EXACT_ALARM',
  'BIND_ACCESSIBILITY_SERVICE',
  'FOREGROUND_SERVICE_MEDIA_PROJECTION',
];
