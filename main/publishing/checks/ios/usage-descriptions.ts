const camera = 'NSCameraUsageDescription';
const photos = 'NSPhotoLibraryUsageDescription';
const microphone = 'NSMicrophoneUsageDescription';
const speech = 'NSSpeechRecognitionUsageDescription';
const bluetooth = 'NSBluetoothAlwaysUsageDescription';
const location = 'NSLocationWhenInUseUsageDescription';
const contacts = 'NSContactsUsageDescription';
const calendars = 'NSCalendarsUsageDescription';
const faceId = 'NSFaceIDUsageDescription';
const tracking = 'NSUserTrackingUsageDescription';

/** The texts that iOS shows before it lets a package at something; without them the app crashes. */
export const dependencyUsageDescriptions = new Map<string, readonly string[]>([
  ['expo-camera', [camera]],
  ['expo-image-picker', [photos, camera]],
  ['expo-media-library', [photos]],
  ['expo-location', [location]],
  ['expo-contacts', [contacts]],
  ['expo-calendar', [calendars]],
  ['expo-av', [microphone]],
  ['expo-audio', [microphone]],
  ['expo-speech-recognition', [speech, microphone]],
  ['@react-native-voice/voice', [speech, microphone]],
  ['@jamsch/expo-speech-recognition', [speech, microphone]],
  ['react-native-ble-plx', [bluetooth]],
  ['expo-local-authentication', [faceId]],
  ['expo-tracking-transparency', [tracking]],
  ['react-native-vision-camera', [camera]],
  ['react-native-camera', [camera]],
  ['react-native-image-picker', [photos, camera]],
  ['react-native-contacts', [contacts]],
  ['@react-native-community/geolocation', [location]],
  ['react-native-geolocation-service', [location]],
  ['react-native-biometrics', [faceId]],
]);

/** The options of Expo plugins that become such a text. */
export const pluginUsageOptions = {
  cameraPermission: camera,
  photosPermission: photos,
  microphonePermission: microphone,
  speechRecognitionPermission: speech,
  bluetoothAlwaysPermission: bluetooth,
  locationWhenInUsePermission: location,
  locationAlwaysAndWhenInUsePermission: 'NSLocationAlwaysAndWhenInUseUsageDescription',
  contactsPermission: contacts,
  calendarPermission: calendars,
  faceIDPermission: faceId,
  userTrackingPermission: tracking,
};
