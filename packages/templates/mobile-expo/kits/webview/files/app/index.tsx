import app from "@/app.json";
import { WebShell } from "@/components/web-shell";

/** The address of the website that this app shows stands in app.json under `extra`. */
const { extra }: { name: string; extra?: { siteUrl?: string } } = app.expo;

export default function HomeScreen() {
  return <WebShell url={extra?.siteUrl ?? "about:blank"} />;
}
