/** Pages of a local development server: exactly this computer, any port. */
export const localPreviewUrlPattern = /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?\//;
