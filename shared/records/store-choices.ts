/** The answers that the stores offer for their questions. */

export const playCategories = [
  'ART_AND_DESIGN',
  'AUTO_AND_VEHICLES',
  'BEAUTY',
  'BOOKS_AND_REFERENCE',
  'BUSINESS',
  'COMICS',
  'COMMUNICATION',
  'DATING',
  'EDUCATION',
  'ENTERTAINMENT',
  'EVENTS',
  'FINANCE',
  'FOOD_AND_DRINK',
  'HEALTH_AND_FITNESS',
  'HOUSE_AND_HOME',
  'LIBRARIES_AND_DEMO',
  'LIFESTYLE',
  'MAPS_AND_NAVIGATION',
  'MEDICAL',
  'MUSIC_AND_AUDIO',
  'NEWS_AND_MAGAZINES',
  'PARENTING',
  'PERSONALIZATION',
  'PHOTOGRAPHY',
  'PRODUCTIVITY',
  'SHOPPING',
  'SOCIAL',
  'SPORTS',
  'TOOLS',
  'TRAVEL_AND_LOCAL',
  'VIDEO_PLAYERS',
  'WEATHER',
] as const;
export type PlayCategory = (typeof playCategories)[number];

export const playHealthFeatures = [
  'activity',
  'nutrition',
  'period',
  'sleep',
  'stress',
  'mental',
  'disease',
  'clinical',
  'prevention',
  'firstAid',
  'services',
  'device',
  'reference',
  'medication',
  'rehab',
  'reproductive',
  'research',
  'other',
] as const;
export type PlayHealthFeature = (typeof playHealthFeatures)[number];

/** What an app may collect, in Apple's order. */
export const privacyDataTypes = [
  'NAME',
  'EMAIL_ADDRESS',
  'PHONE_NUMBER',
  'PHYSICAL_ADDRESS',
  'OTHER_CONTACT_INFO',
  'HEALTH',
  'FITNESS',
  'PAYMENT_INFORMATION',
  'CREDIT_AND_FRAUD',
  'OTHER_FINANCIAL_INFO',
  'PRECISE_LOCATION',
  'COARSE_LOCATION',
  'SENSITIVE_INFO',
  'CONTACTS',
  'EMAILS_OR_TEXT_MESSAGES',
  'PHOTOS_OR_VIDEOS',
  'AUDIO',
  'GAMEPLAY_CONTENT',
  'CUSTOMER_SUPPORT',
  'OTHER_USER_CONTENT',
  'BROWSING_HISTORY',
  'SEARCH_HISTORY',
  'USER_ID',
  'DEVICE_ID',
  'PURCHASE_HISTORY',
  'PRODUCT_INTERACTION',
  'ADVERTISING_DATA',
  'OTHER_USAGE_DATA',
  'CRASH_DATA',
  'PERFORMANCE_DATA',
  'OTHER_DIAGNOSTIC_DATA',
  'OTHER_DATA_TYPES',
] as const;
export type PrivacyDataType = (typeof privacyDataTypes)[number];

export const privacyPurposes = [
  'APP_FUNCTIONALITY',
  'ANALYTICS',
  'PRODUCT_PERSONALIZATION',
  'DEVELOPERS_ADVERTISING',
  'THIRD_PARTY_ADVERTISING',
  'OTHER_PURPOSES',
] as const;
export type PrivacyPurpose = (typeof privacyPurposes)[number];

/** One answer of Apple's App Privacy. */
export interface PrivacyItem {
  category: PrivacyDataType;
  purposes: PrivacyPurpose[];
  /** The data can be traced back to the person. */
  linked: boolean;
  note?: string;
  /** Kept in the list but not told to Apple. */
  off?: boolean;
}

/** The languages of a store listing. */
export type StoreLanguage = 'zh-CN' | 'en-US' | 'id';
