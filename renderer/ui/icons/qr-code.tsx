import { useLoaded } from '../hooks/use-loaded.ts';

async function drawQrCode(text: string): Promise<string> {
  const { renderSVG } = await import('uqr');
  const drawing = renderSVG(text, { border: 1, ecc: 'M' }).replace(
    '<svg',
    '<svg shape-rendering="crispEdges"',
  );
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}

/** Black on white in both themes, as cameras expect it; a blank square until it is drawn. */
export function QrCode({ text, alt, size = 208 }: { text: string; alt: string; size?: number }) {
  const { value } = useLoaded(text, () => drawQrCode(text));
  const square = { display: 'block', width: size, height: size, background: '#fff' };
  return value ? <img src={value} alt={alt} style={square} /> : <span style={square} />;
}
