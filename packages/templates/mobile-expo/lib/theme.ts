import { useColorScheme } from "react-native";

const day = {
  paper: "#f7f6f2",
  sheet: "#ffffff",
  ink: "#23262b",
  soft: "#656a72",
  line: "#c9c8c1",
  accent: "#e0825c",
};
const night: typeof day = {
  paper: "#16171a",
  sheet: "#1f2125",
  ink: "#eceae4",
  soft: "#a3a6ad",
  line: "#45484f",
  accent: "#e8956f",
};

/** The colours of this app, by day or by night as the device asks. */
export const useColors = (): typeof day => (useColorScheme() === "dark" ? night : day);
