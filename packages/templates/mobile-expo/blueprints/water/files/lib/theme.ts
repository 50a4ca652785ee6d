import { useColorScheme } from "react-native";

const day = {
  paper: "#eaf5fb",
  sheet: "#ffffff",
  ink: "#0c2d48",
  soft: "#526f85",
  line: "#cfe3ef",
  accent: "#0b6fd0",
  onAccent: "#ffffff",
  water: "#45b1f2",
  surface: "#a4dcfc",
  lemon: "#ffd34d",
  warn: "#b3261e",
};
const night: typeof day = {
  paper: "#0a1a28",
  sheet: "#132b3e",
  ink: "#e8f4fc",
  soft: "#93b0c5",
  line: "#27455c",
  accent: "#62c0fa",
  onAccent: "#06233a",
  water: "#2492dc",
  surface: "#7ccbf9",
  lemon: "#ffd34d",
  warn: "#ff9d8f",
};

/** The colours of this app, by day or by night as the device asks. */
export const useColors = (): typeof day => (useColorScheme() === "dark" ? night : day);
