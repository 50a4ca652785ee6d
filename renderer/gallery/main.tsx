import '../ui/theme/theme.css';
import './gallery.css';
import { createRoot } from 'react-dom/client';
import { startPage } from '../ui/start-page.ts';
import { applyFontSize, fontSizes } from '../ui/theme/theme.ts';
import { BoardGallery } from './board/board-gallery.tsx';
import { Gallery } from './gallery.tsx';
import { SideBySide } from './side-by-side.tsx';

startPage();

// A frame of the side-by-side view wears what its address says: ?theme=dark&font=large&lang=id
const wanted = new URLSearchParams(location.search);
const theme = wanted.get('theme');
if (theme) document.documentElement.dataset.theme = theme;
const font = fontSizes.find((size) => size === wanted.get('font'));
if (font) applyFontSize(font);

// ?board=360 shows the publish board's states at that width
function Page() {
  if (wanted.has('board')) return <BoardGallery width={Number(wanted.get('board')) || 800} />;
  return wanted.has('compare') ? <SideBySide /> : <Gallery framed={wanted.has('lang')} />;
}

const root = document.getElementById('root');
if (root) createRoot(root).render(<Page />);
