import { StyleSheet, View, type ViewStyle } from "react-native";
import { useColors } from "@/lib/theme";

/** A screen with the places of an app only pencilled in: a picture, a few rows, a button. */
export function BlankScreen() {
  const colors = useColors();
  const pencil: ViewStyle = { borderColor: colors.line, borderStyle: "dotted", borderWidth: 2 };
  return (
    <View aria-hidden style={[styles.sheet, { backgroundColor: colors.sheet }]}>
      <View style={[styles.picture, pencil]}>
        <View style={[styles.idea, { backgroundColor: colors.accent }]} />
      </View>
      {[0, 1, 2].map((row) => (
        <View key={row} style={styles.row}>
          <View style={[styles.mark, pencil]} />
          <View style={[styles.line, pencil, { marginRight: row * 24 }]} />
        </View>
      ))}
      <View style={[styles.button, pencil]} />
    </View>
  );
}

const styles = StyleSheet.create({
  sheet: { width: 216, height: 380, borderRadius: 28, padding: 20, gap: 16 },
  picture: { flex: 1, borderRadius: 14 },
  idea: { position: "absolute", top: 26, right: 30, width: 26, height: 26, borderRadius: 13 },
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  mark: { width: 26, height: 26, borderRadius: 13 },
  line: { flex: 1, height: 10, borderRadius: 5 },
  button: { height: 38, borderRadius: 19 },
});
