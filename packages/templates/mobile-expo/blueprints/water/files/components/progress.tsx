import { StyleSheet, Text, View } from "react-native";
import { fill, text } from "@/lib/i18n";
import { useColors } from "@/lib/theme";
import { goal } from "@/lib/use-glasses";
import { Glass } from "./glass";

function cheer(count: number): string {
  if (count === 0) return text["today.start"];
  return count < goal ? fill("today.left", { left: goal - count }) : text["today.done"];
}

/** How far today has come. Its height never changes, so the button below stays under the thumb. */
export function Progress({ count }: { count: number }) {
  const colors = useColors();
  return (
    <View style={styles.row}>
      <Glass count={count} />
      <View aria-live="polite" style={styles.words}>
        <Text testID="count" style={[styles.count, { color: colors.ink }]}>
          {count}
        </Text>
        <Text style={[styles.goal, { color: colors.ink }]}>{fill("today.of", { goal })}</Text>
        <Text style={[styles.cheer, { color: colors.soft }]}>{cheer(count)}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 28,
    marginTop: 40,
    marginBottom: 36,
    paddingLeft: 8,
  },
  words: { flex: 1 },
  count: { fontSize: 88, lineHeight: 96, fontWeight: "700", letterSpacing: -3 },
  goal: { fontSize: 18, lineHeight: 26, fontWeight: "600" },
  cheer: { marginTop: 10, minHeight: 66, fontSize: 15, lineHeight: 22 },
});
