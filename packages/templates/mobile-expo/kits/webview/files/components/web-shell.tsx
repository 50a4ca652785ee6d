import { useEffect, useRef, useState } from "react";
import { ActivityIndicator, BackHandler, Linking, Pressable, StyleSheet, Text, View } from "react-native";
import { SafeAreaView } from "react-native-safe-area-context";
import { WebView } from "react-native-webview";
import { language } from "@/lib/i18n";
import { useColors } from "@/lib/theme";

const words = {
  en: { unreachable: "The page can't be reached right now.", again: "Try again" },
  zh: { unreachable: "暂时打不开这个页面。", again: "再试一次" },
  id: { unreachable: "Halaman ini belum bisa dibuka.", again: "Coba lagi" },
}[language];

/** Telephone numbers, mail and other apps are not for the page. */
function opensHere(url: string): boolean {
  if (/^(https?|about|blob|data):/i.test(url)) return true;
  Linking.openURL(url).catch(() => {
    // No app on this device opens it.
  });
  return false;
}

/** A website as an app: the back button goes back in the page first. */
export function WebShell({ url }: { url: string }) {
  const colors = useColors();
  const page = useRef<WebView<object>>(null);
  const [canGoBack, setCanGoBack] = useState(false);
  useEffect(() => {
    const pressed = BackHandler.addEventListener("hardwareBackPress", () => {
      if (canGoBack) page.current?.goBack();
      return canGoBack;
    });
    return () => pressed.remove();
  }, [canGoBack]);
  return (
    <SafeAreaView style={[styles.page, { backgroundColor: colors.paper }]}>
      <WebView<object>
        ref={page}
        source={{ uri: url }}
        originWhitelist={["*"]}
        allowsBackForwardNavigationGestures
        pullToRefreshEnabled
        startInLoadingState
        onNavigationStateChange={(state) => setCanGoBack(state.canGoBack)}
        onShouldStartLoadWithRequest={(request) => opensHere(request.url)}
        renderLoading={() => <ActivityIndicator style={styles.cover} color={colors.accent} />}
        renderError={() => (
          <View style={[styles.cover, { backgroundColor: colors.paper }]}>
            <Text style={[styles.text, { color: colors.ink }]}>{words.unreachable}</Text>
            <Pressable accessibilityRole="button" style={styles.button} onPress={() => page.current?.reload()}>
              <Text style={[styles.text, { color: colors.accent }]}>{words.again}</Text>
            </Pressable>
          </View>
        )}
      />
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  cover: { position: "absolute", inset: 0, alignItems: "center", justifyContent: "center" },
  text: { fontSize: 17, lineHeight: 26, textAlign: "center" },
  button: { paddingHorizontal: 24, paddingVertical: 12 },
});
