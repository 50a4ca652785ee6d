import type { ReactNode } from "react";

export default function RootLayout({ children }: { children: ReactNode }) {
  return (
    <html lang="zh">
      <body
        style={{ margin: 0, fontFamily: "system-ui, sans-serif", background: "#f7f6f2", color: "#23262b" }}
      >
        {children}
      </body>
    </html>
  );
}
