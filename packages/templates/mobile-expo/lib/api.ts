/** Where this app's own server answers. The preview and the build fill in the address. */
export const apiUrl = process.env.EXPO_PUBLIC_API_URL ?? "";
