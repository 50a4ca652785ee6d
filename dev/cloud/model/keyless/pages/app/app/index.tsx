import { ScrollView, StyleSheet, Text, useColorScheme, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { text } from "@/lib/i18n";
import idea from "@/lib/idea.json";

// A ready-made first screen. It holds the place of the real product: replace it, and delete lib/idea.json.

const day = { sky: "#faf1e1", ink: "#123c42" };
const night = { sky: "#0b2126", ink: "#faf1e1" };

/** The fewer the words, the larger they stand. A Chinese character takes the room of two letters. */
function sizeOf(words: string) {
  const room = words.replace(/[\u4e00-\u9fff]/g, "xx").length;
  if (room <= 70) return { fontSize: 38, lineHeight: 46 };
  return room <= 180 ? { fontSize: 27, lineHeight: 35 } : { fontSize: 19, lineHeight: 28 };
}

/** A boat sets out at sunrise. */
function Sea() {
  return (
    <View aria-hidden style={styles.sea}>
      <View style={styles.sun} />
      <View style={[styles.wave, { top: 172, left: "-70%", backgroundColor: "#8fbdb4" }]} />
      <View style={styles.boat}>
        <View style={styles.sails}>
          <View style={styles.mainsail} />
          <View style={styles.foresail} />
        </View>
        <View style={styles.hull} />
      </View>
      <View style={[styles.wave, { top: 204, left: "-20%", backgroundColor: "#3f8583" }]} />
      <View style={[styles.wave, { top: 238, left: "-60%", backgroundColor: day.ink }]} />
    </View>
  );
}

export default function HomeScreen() {
  const { sky, ink } = useColorScheme() === "dark" ? night : day;
  const { top, bottom } = useSafeAreaInsets();
  return (
    <ScrollView style={{ backgroundColor: sky }} contentContainerStyle={{ flexGrow: 1, paddingTop: top }}>
      <View style={styles.head}>
        <Text style={[styles.name, { color: ink }]}>{text["app.title"]}</Text>
        <Text style={[styles.heading, { color: ink }]}>{idea.heading}</Text>
      </View>
      <View style={styles.middle}>
        <Text testID="idea" role="heading" style={[styles.words, sizeOf(idea.words), { color: ink }]}>
          {idea.words}
        </Text>
      </View>
      <Sea />
      <Text style={[styles.note, { paddingBottom: bottom + 32 }]}>{idea.note}</Text>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 28, paddingTop: 36, gap: 4 },
  name: { fontSize: 20, fontWeight: "700" },
  heading: { fontSize: 16, opacity: 0.8 },
  middle: { flexGrow: 1, justifyContent: "center", padding: 28 },
  words: { fontWeight: "700", letterSpacing: -0.5 },
  sea: { height: 280, marginBottom: -1, overflow: "hidden" },
  sun: {
    position: "absolute",
    top: 64,
    right: 36,
    width: 156,
    height: 156,
    borderRadius: 78,
    backgroundColor: "#ee8a4c",
    boxShadow: "0 0 0 28px #f0a35e3d, 0 0 0 58px #f0a35e24",
  },
  wave: { position: "absolute", width: "200%", height: 220, borderRadius: "50%" },
  boat: {
    position: "absolute",
    top: 78,
    right: 122,
    alignItems: "center",
    gap: 6,
    transform: [{ rotate: "-3deg" }],
  },
  sails: { flexDirection: "row", alignItems: "flex-end", gap: 6 },
  mainsail: {
    width: 66,
    height: 100,
    borderTopLeftRadius: "100%",
    borderWidth: 2,
    borderColor: day.ink,
    backgroundColor: "#fffdf7",
  },
  foresail: { width: 42, height: 70, borderTopRightRadius: "100%", backgroundColor: day.ink },
  hull: {
    width: 140,
    height: 34,
    borderBottomLeftRadius: 40,
    borderBottomRightRadius: 40,
    backgroundColor: "#b8452a",
  },
  note: {
    paddingHorizontal: 28,
    paddingTop: 4,
    fontSize: 15,
    lineHeight: 23,
    color: "#d5e6e0",
    backgroundColor: day.ink,
  },
});
