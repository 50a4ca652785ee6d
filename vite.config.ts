import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** What the first drawing waits for, though only the script names it. */
const soonNeeded = [
  { file: /draw-markdown-.*\.js$/, link: 'rel="modulepreload"' },
  { file: /hanken-grotesk-latin-wght-.*\.woff2$/, link: 'rel="preload" as="font"' },
];

/** Ground and horizon are painted while script and styles are on their way. */
const firstFrameFirst: Plugin = {
  name: 'first-frame-first',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {}, filename }) {
      const late: string[] = [];
      const early = html.replace(
        /\n *<(?:script type="module"|link rel="(?:modulepreload|stylesheet)").*/g,
        (tag) => {
          late.push(tag);
          return '';
        },
      );
      const isGallery = filename.includes('/gallery/');
      for (const { file, link } of isGallery ? [] : soonNeeded) {
        const built = Object.keys(bundle).find((name) => file.test(name));
        if (!built) throw new Error(`The build has no file like ${file}`);
        late.push(`\n    <link ${link} crossorigin href="./${built}">`);
      }
      return early.replace('</body>', () => `${late.join('')}\n  </body>`);
    },
  },
};

/** Only the catalogues of the first screen; every other comes with the screen that needs it. */
const earlyTexts = /(?:shared|renderer)[\\/]messages[\\/]/;

export default defineConfig({
  root: 'renderer',
  base: './',
  plugins: [react(), firstFrameFirst],
  server: { fs: { allow: ['..'] } },
  build: {
    outDir: '../dist/renderer',
    emptyOutDir: true,
    target: 'chrome130',
    assetsInlineLimit: 0, // the page may load fonts and pictures only from its own address
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        // Each file is a round trip through the shell, so the first screen comes in few.
        codeSplitting: {
          groups: [
            { name: 'texts', test: earlyTexts, tags: ['$initial'] },
            { name: 'start', tags: ['$initial'] },
          ],
        },
      },
    },
  },
});
