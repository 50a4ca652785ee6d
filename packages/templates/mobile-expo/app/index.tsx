/*
 * Shows the template's start screen: the BlankScreen component above a title and two lines of
 * text. The words come from the text table and the colours from the theme hook.
 */
import { ScrollView, StyleSheet, Text, View } from "react-native";
import { SafeAreaView } from "react-native-safe-area-context";
import { BlankScreen } from "@/components/blank-screen";
import { text } from "@/lib/i18n";
import { useColors } from "@/lib/theme";

export default function HomeScreen() {
  const colors = useColors();
  return (
    <SafeAreaView style={[styles.page, { backgroundColor: colors.paper }]}>
      <ScrollView contentContainerStyle={styles.content}>
        <BlankScreen />
        <View style={styles.words}>
          <Text style={[styles.title, { color: colors.ink }]}>{text["app.title"]}</Text>
          <Text style={[styles.lead, { color: colors.ink }]}>{text["home.lead"]}</Text>
          <Text style={[styles.next, { color: colors.soft }]}>{text["home.next"]}</Text>
        </View>
      </ScrollView>
    </SafeAreaView>
  );
}

/**
 * Created once on loading, so theme colours can't stand here and are added while rendering. With
 * flexGrow the content fills at least the whole page, which centres it when short and still lets
 * it scroll when tall.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: 36, padding: 28 },
  words: { width: "100%", maxWidth: 360, alignItems: "center" },
  title: { fontSize: 32, lineHeight: 40, fontWeight: "600", letterSpacing: -0.5, textAlign: "center" },
  lead: { marginTop: 14, fontSize: 18, lineHeight: 26, textAlign: "center" },
  next: { marginTop: 6, fontSize: 15, lineHeight: 23, textAlign: "center" },
});
