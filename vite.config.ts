import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** Nothing is painted before the script has set the theme and the language. */
const scriptBeforePaint: Plugin = {
  name: 'script-before-paint',
  transformIndexHtml: {
    order: 'post',
    handler: (html) => html.replace('<script type="module"', '<script type="module" blocking="render"'),
  },
};

/** Only the catalogues of the first screen; every other comes with the screen that needs it. */
const earlyTexts = /(?:shared|renderer)[\\/]messages[\\/]/;

export default defineConfig({
  root: 'renderer',
  base: './',
  plugins: [react(), scriptBeforePaint],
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
