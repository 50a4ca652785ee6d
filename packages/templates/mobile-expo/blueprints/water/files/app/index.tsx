/*
 * Shows the day's glasses of water on one scrolling page. useGlasses supplies the day, the list,
 * the failure flag and both actions; the screen keeps no state of its own. Progress gets the
 * length of the same array that GlassList shows, so the two agree in every render.
 */
import { Pressable, ScrollView, StyleSheet, Text } from "react-native";
import { SafeAreaView } from "react-native-safe-area-context";
import { GlassList } from "@/components/glass-list";
import { Progress } from "@/components/progress";
import { language, text } from "@/lib/i18n";
import { useColors } from "@/lib/theme";
import { useGlasses } from "@/lib/use-glasses";

/**
 * Built once on loading, as language is a fixed import; each render only formats the day.
 */
const dayName = new Intl.DateTimeFormat(language, { weekday: "long", month: "long", day: "numeric" });

export default function HomeScreen() {
  const colors = useColors();
  const { day, glasses, failed, add, remove } = useGlasses();
  // The plus sign is hidden from screen readers, so the button is read by its words alone. A
  // storage failure adds an alert but leaves the button and the list in place.
  return (
    <SafeAreaView style={[styles.page, { backgroundColor: colors.paper }]}>
      <ScrollView contentContainerStyle={styles.content}>
        <Text style={[styles.day, { color: colors.soft }]}>{dayName.format(day)}</Text>
        <Text role="heading" style={[styles.title, { color: colors.ink }]}>
          {text["app.title"]}
        </Text>
        <Progress count={glasses.length} />
        <Pressable
          testID="add"
          role="button"
          onPress={add}
          style={({ pressed }) => [styles.add, { backgroundColor: colors.accent }, pressed && styles.pressed]}
        >
          <Text aria-hidden style={[styles.plus, { color: colors.onAccent }]}>
            +
          </Text>
          <Text style={[styles.addText, { color: colors.onAccent }]}>{text["glass.add"]}</Text>
        </Pressable>
        {failed && (
          <Text role="alert" style={[styles.note, { color: colors.warn }]}>
            {text["storage.failed"]}
          </Text>
        )}
        <GlassList glasses={glasses} onRemove={remove} />
        <Text style={[styles.note, { color: colors.soft }]}>{text["storage.where"]}</Text>
      </ScrollView>
    </SafeAreaView>
  );
}

/**
 * The add button's radius of 34 is half its height of 68, which makes the ends round; change both
 * together. The content stops growing at 480 and stays centred on wide screens.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { width: "100%", maxWidth: 480, alignSelf: "center", paddingHorizontal: 20, paddingVertical: 28 },
  day: { fontSize: 15, lineHeight: 22 },
  title: { fontSize: 28, lineHeight: 36, fontWeight: "700", letterSpacing: -0.5 },
  add: {
    height: 68,
    borderRadius: 34,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 10,
    boxShadow: "0 10px 24px rgba(11, 111, 208, 0.25)",
  },
  pressed: { transform: [{ scale: 0.97 }] },
  plus: { fontSize: 28, lineHeight: 32 },
  addText: { fontSize: 20, fontWeight: "600" },
  note: { marginTop: 16, fontSize: 13, lineHeight: 20, textAlign: "center" },
});
