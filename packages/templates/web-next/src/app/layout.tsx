import type { Metadata, Viewport } from "next";
import type { ReactNode } from "react";
import { LanguageProvider } from "@/i18n/client";
import { getLanguage, getTexts } from "@/i18n/server";
import "@fontsource-variable/instrument-sans/index.css";
import "./globals.css";

export async function generateMetadata(): Promise<Metadata> {
  const text = await getTexts();
  return { title: text["app.title"], description: text["app.description"] };
}

export const viewport: Viewport = {
  themeColor: [
    { media: "(prefers-color-scheme: light)", color: "#f7f6f2" },
    { media: "(prefers-color-scheme: dark)", color: "#16171a" },
  ],
};

export default async function RootLayout({ children }: { children: ReactNode }) {
  const language = await getLanguage();
  return (
    <html lang={language}>
      <body>
        <LanguageProvider language={language}>{children}</LanguageProvider>
      </body>
    </html>
  );
}
