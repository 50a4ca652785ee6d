const looks = [
  'theme=light&lang=zh&font=normal',
  'theme=dark&lang=zh&font=normal',
  'theme=light&lang=en&font=large',
  'theme=dark&lang=en&font=large',
  'theme=light&lang=id&font=xlarge',
  'theme=dark&lang=id&font=xlarge',
];

/** Every control in both themes, three languages and three text sizes. */
export function SideBySide() {
  return (
    <div className="side-by-side">
      {looks.map((look) => (
        <iframe key={look} src={`?${look}`} title={look} loading="lazy" />
      ))}
    </div>
  );
}
