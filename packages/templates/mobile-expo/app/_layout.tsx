/*
 * Frames the current route with safe-area insets and a status bar, and tracks a view at the start
 * and whenever the path changes.
 */
import "@/lib/tova-dev-relay";
import { Slot, usePathname } from "expo-router";
import { StatusBar } from "expo-status-bar";
import { useEffect } from "react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { track } from "@/lib/analytics";

export default function RootLayout() {
  const path = usePathname();
  useEffect(() => track("view", { path }), [path]);
  return (
    <SafeAreaProvider>
      <StatusBar style="auto" />
      <Slot />
    </SafeAreaProvider>
  );
}
