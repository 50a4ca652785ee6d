/** Pages of a local development server: exactly this computer, any port. */
export const localPreviewUrlPattern = /^https?:\/\/(([a-z\d-]+\.)*localhost|127\.0\.0\.1|\[::1\])(:\d+)?\//;
