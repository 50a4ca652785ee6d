import { Platform } from "react-native";

// While the app is being made, errors that nobody caught are told to the window that shows the preview.

function report(kind: string, error: unknown): void {
  const message = error instanceof Error ? error.message : String(error ?? "");
  if (!message) return;
  window.parent.postMessage({ source: "tova-preview", kind, message, path: window.location.pathname }, "*");
}

if (__DEV__ && Platform.OS === "web" && window.parent !== window) {
  window.addEventListener("error", (event) => report("error", event.error ?? event.message));
  window.addEventListener("unhandledrejection", (event) => report("unhandledrejection", event.reason));
}
