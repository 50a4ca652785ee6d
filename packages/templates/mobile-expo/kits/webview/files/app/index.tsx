import Constants from "expo-constants";
import { WebShell } from "@/components/web-shell";

/** The website that this app shows; its address stands in app.json under `expo.extra`. */
export default function HomeScreen() {
  return <WebShell url={String(Constants.expoConfig?.extra?.siteUrl ?? "")} />;
}
