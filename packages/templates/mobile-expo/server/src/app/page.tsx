/** Shown to whoever opens the server's address in a browser. */
export default function ServerPage() {
  return (
    <main
      style={{
        display: "grid",
        minHeight: "100dvh",
        placeContent: "center",
        padding: 24,
        textAlign: "center",
      }}
    >
      <p style={{ margin: 0, fontSize: 18 }}>{"「__APP_NAME__」的后端接口服务"}</p>
    </main>
  );
}
