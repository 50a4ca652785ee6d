/*
 * Draws the glass and animates its water level. The count becomes a distance by which the water is
 * pushed down, and a spring moves it there whenever that distance changes. The glass clips what
 * lies outside it, so the lemon is drawn beside it in the outer view.
 */
import { useEffect, useState } from "react";
import { Animated, Platform, StyleSheet, View } from "react-native";
import { useColors } from "@/lib/theme";
import { goal } from "@/lib/use-glasses";

const height = 232;
/** How high the water stands when the goal is reached. */
const full = 188;
/**
 * Heights from the bottom, evenly spaced, the last one at full. If goal were 8, the first would
 * stand at 23.5 and the fourth at 94.
 */
const marks = Array.from({ length: goal }, (_, index) => (full * (index + 1)) / goal);
/**
 * top also serves as the key, so each bubble needs its own.
 */
const bubbles = [
  { left: 52, top: 34, width: 9 },
  { left: 76, top: 62, width: 14 },
  { left: 44, top: 104, width: 7 },
  { left: 70, top: 146, width: 10 },
];

/** A tall glass that fills mark by mark, and gets a slice of lemon when the goal is reached. */
export function Glass({ count }: { count: number }) {
  const colors = useColors();
  // Half the goal gives 94, and the goal or more gives 0, so extra glasses don't raise the water.
  // An empty glass uses the whole height of 232: at 188 the upper half of the surface would still
  // show above the bottom.
  const drop = count === 0 ? height : full * (1 - Math.min(1, count / goal));
  // The function runs on the first render only, so one value lives on, and the glass opens at its
  // present level without moving.
  const [translateY] = useState(() => new Animated.Value(drop));
  useEffect(() => {
    // The native driver is left out on the web, where the animation runs in JavaScript.
    Animated.spring(translateY, {
      toValue: drop,
      friction: 6,
      useNativeDriver: Platform.OS !== "web",
    }).start();
  }, [translateY, drop]);
  return (
    <View aria-hidden style={{ marginHorizontal: 6 }}>
      <View style={[styles.glass, { backgroundColor: colors.sheet, borderColor: colors.surface }]}>
        <Animated.View style={[styles.water, { backgroundColor: colors.water, transform: [{ translateY }] }]}>
          <View style={[styles.surface, { backgroundColor: colors.surface }]} />
          {bubbles.map((bubble) => (
            <View key={bubble.top} style={[styles.bubble, bubble]} />
          ))}
        </Animated.View>
        <View style={styles.shine} />
        {marks.map((bottom) => (
          <View key={bottom} style={[styles.mark, { bottom, backgroundColor: colors.ink }]} />
        ))}
      </View>
      {count >= goal && <Lemon />}
    </View>
  );
}

function Lemon() {
  const colors = useColors();
  // Each line crosses the whole slice, so four of them, 45 degrees apart, make eight spokes. Their
  // width of 50 is the slice's 60 less the border of 5 on both sides.
  return (
    <View style={[styles.lemon, { backgroundColor: colors.lemon }]}>
      {[15, 60, 105, 150].map((angle) => (
        <View key={angle} style={[styles.pith, { transform: [{ rotate: `${angle}deg` }] }]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  glass: {
    width: 136,
    height,
    borderWidth: 4,
    borderBottomWidth: 14,
    borderRadius: 8,
    borderBottomLeftRadius: 30,
    borderBottomRightRadius: 30,
    overflow: "hidden",
    // Tipped towards the eye, it is wider at the rim.
    transform: [{ perspective: 360 }, { rotateX: "-18deg" }],
  },
  // It reaches below the glass, so that no gap shows while it swings.
  water: { position: "absolute", left: 0, right: 0, bottom: -60, height: full + 60 },
  surface: { height: 14, marginTop: -7, borderRadius: "50%" },
  bubble: {
    position: "absolute",
    aspectRatio: 1,
    borderRadius: 8,
    borderWidth: 1.5,
    borderColor: "#ffffffaa",
  },
  shine: {
    position: "absolute",
    left: 14,
    top: 56,
    bottom: 44,
    width: 8,
    borderRadius: 4,
    backgroundColor: "#ffffff44",
  },
  mark: { position: "absolute", right: 14, width: 14, height: 2, borderRadius: 1, opacity: 0.3 },
  lemon: {
    position: "absolute",
    zIndex: 1,
    top: -30,
    right: -30,
    width: 60,
    height: 60,
    borderRadius: 30,
    borderWidth: 5,
    borderColor: "#f5b91e",
    alignItems: "center",
    justifyContent: "center",
  },
  pith: { position: "absolute", width: 50, height: 2, backgroundColor: "#fff8dc" },
});
