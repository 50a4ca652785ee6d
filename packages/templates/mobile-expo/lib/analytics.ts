import { Dimensions, Platform } from "react-native";

/** What is told with each event: the kind of device, nothing about the person. */
const device = {
  platform: Platform.OS,
  screen: Dimensions.get("window").width < 768 ? "mobile" : "desktop",
  // A build fills this in: "store", or "preview" for a test package.
  channel: process.env.EXPO_PUBLIC_TOVA_CHANNEL ?? null,
};

/** Counts what happens in the app. Nothing is sent until EXPO_PUBLIC_ANALYTICS_URL says where to. */
export function track(event: string, details: Record<string, string | number | boolean> = {}): void {
  const address = process.env.EXPO_PUBLIC_ANALYTICS_URL;
  if (!address) return;
  const body = JSON.stringify({ event, ...device, ...details });
  fetch(address, { method: "POST", headers: { "content-type": "application/json" }, body }).catch(() => {
    // Counting must never get in the way of using the app.
  });
}
