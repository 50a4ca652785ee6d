/** In a browser the website stands in a frame. */
export function WebShell({ url }: { url: string }) {
  return <iframe src={url} title={url} style={{ width: "100%", height: "100%", flex: 1, border: 0 }} />;
}
