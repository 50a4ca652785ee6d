const binaryPattern = /\.(pdf|png|jpe?g|gif|webp|svg|mp4|mov|webm|mp3|wav|m4a)$/i;
const htmlPattern = /\.(docx|xls[xm]?|csv|pptx|md|markdown|html?|txt|log|json|ya?ml|xml|ini|toml)$/i;
/** Not `.js`, which Windows runs. */
const otherHarmlessPattern = /\.(doc|ppt|zip|css|tsx?|jsx)$/i;

/** How the window shows a file: its bytes as they are, or as a page. */
export const previewKind = (path: string): 'binary' | 'html' | 'none' =>
  binaryPattern.test(path) ? 'binary' : htmlPattern.test(path) ? 'html' : 'none';

export const isViewable = (path: string): boolean => previewKind(path) !== 'none';

/** Whether the system's program for it shows the file. Any other kind it might run or install. */
export const opensHarmlessly = (path: string): boolean => isViewable(path) || otherHarmlessPattern.test(path);

export const isMarkdown = (path: string): boolean => /\.(md|markdown)$/i.test(path);
export const isPage = (path: string): boolean => /\.html?$/i.test(path);
