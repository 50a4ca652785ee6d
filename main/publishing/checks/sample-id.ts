/** Suggested where no store knows the app yet. */
export const sampleId = 'com.yourcompany.app';

/** Whether an app still calls itself as its template or a guide does, and so would many others. */
export const isSampleId = (id: string): boolean =>
  /^(?:(?:com|org|net|io)|org\.reactjs\.native)\.example(?:\.|$)|(?:^|\.)(?:my-?company|your[-_]?(?:company|name|username|org|organi[sz]ation|team|domain|app|project|package|bundle)?)(?:\.|$)/i.test(
    id,
  );
