import type { WebFramework } from '../../../shared/records/product-code.ts';

export const webFrameworkLabels: Record<WebFramework, string> = {
  nextjs: 'Next.js',
  nuxt: 'Nuxt',
  angular: 'Angular',
  astro: 'Astro',
  svelte: 'Svelte',
  'vite-vue': 'Vue',
  vue: 'Vue',
  static: 'HTML',
  cra: 'React',
  'vite-react': 'React',
  react: 'React',
};
