/*
 * Lists the glasses with number, time and a button to remove each one. It holds no state: a press
 * hands the glass's time to onRemove, and the list changes when the parent passes a new array.
 */
import { Pressable, StyleSheet, Text, View } from "react-native";
import { fill, language, text } from "@/lib/i18n";
import { useColors } from "@/lib/theme";

const timeOf = new Intl.DateTimeFormat(language, { timeStyle: "short" });

/** The time of each glass, the latest first. */
export function GlassList({ glasses, onRemove }: { glasses: number[]; onRemove: (at: number) => void }) {
  const colors = useColors();
  // Numbers are given before the order is turned: three glasses become 1, 2, 3 and are shown as 3,
  // 2, 1. This expects the oldest first. map has made a new array, so reverse leaves the caller's
  // untouched.
  const rows = glasses
    .map((at, index) => ({ at, name: fill("glass.number", { number: index + 1 }) }))
    .reverse();
  // The time serves as the row's key and as what onRemove gets, so no two glasses may share one.
  // The dividing line sits above every row but the first.
  return (
    <>
      <Text role="heading" aria-level={2} style={[styles.title, { color: colors.ink }]}>
        {text["list.title"]}
      </Text>
      <View style={[styles.card, { backgroundColor: colors.sheet }]}>
        {rows.length === 0 && (
          <Text style={[styles.empty, { color: colors.soft }]}>{text["list.empty"]}</Text>
        )}
        {rows.map(({ at, name }, index) => (
          <View
            key={at}
            testID="glass"
            style={[styles.row, index > 0 && { borderTopWidth: 1, borderColor: colors.line }]}
          >
            <View style={[styles.drop, { backgroundColor: colors.water }]} />
            <Text style={[styles.name, { color: colors.ink }]}>{name}</Text>
            <Text style={[styles.time, { color: colors.soft }]}>{timeOf.format(at)}</Text>
            <Pressable
              testID="remove"
              role="button"
              aria-label={`${text["glass.remove"]} ${name}`}
              onPress={() => onRemove(at)}
              style={({ pressed }) => [styles.remove, pressed && { opacity: 0.4 }]}
            >
              <Text style={{ fontSize: 22, color: colors.soft }}>×</Text>
            </Pressable>
          </View>
        ))}
      </View>
    </>
  );
}

/**
 * The drop is a circle with one square corner at the top left; turned by 45 degrees, that corner
 * points up. The remove button keeps 44 by 44 for the finger, and its negative margin moves it
 * into the card's padding.
 */
const styles = StyleSheet.create({
  title: { marginTop: 36, marginBottom: 12, fontSize: 17, fontWeight: "600" },
  card: { borderRadius: 22, paddingHorizontal: 20 },
  empty: { paddingVertical: 28, paddingHorizontal: 16, fontSize: 15, lineHeight: 23, textAlign: "center" },
  row: { minHeight: 56, flexDirection: "row", alignItems: "center" },
  drop: {
    width: 14,
    height: 14,
    marginTop: 3,
    borderRadius: 7,
    borderTopLeftRadius: 0,
    transform: [{ rotate: "45deg" }],
  },
  name: { flex: 1, marginLeft: 14, fontSize: 16, fontWeight: "500" },
  time: { fontSize: 16, fontVariant: ["tabular-nums"] },
  remove: {
    width: 44,
    height: 44,
    marginRight: -12,
    marginLeft: 4,
    alignItems: "center",
    justifyContent: "center",
  },
});
