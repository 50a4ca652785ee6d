const fileMentionPattern =
  /\.(html?|pdf|png|jpe?g|gif|webp|svg|csv|xlsx?|docx?|pptx?|md|txt|json|zip|apk|aab|ipa|mp4|mov|mp3)$/i;
const mostFiles = 8;

export const fileName = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

const isProjectFile = (path: string) =>
  path.length <= 200 && !/\s|^[a-z]+:|^[/~]|\.\./i.test(path) && fileMentionPattern.test(path);

/** The project files that a reply names in its code spans and links. */
function fileMentions(text: string): string[] {
  const found = [...text.matchAll(/`([^`\n]+)`/g), ...text.matchAll(/\]\(([^)\s]+)/g)];
  const paths = found.map(([, path = '']) => path.trim().replace(/^\.\//, '')).filter(isProjectFile);
  return [...new Set(paths)].slice(0, mostFiles);
}

/** The files that get a card: first those that were made, then those that are only named. */
export const cardPaths = (text: string, made: readonly string[] = []): string[] =>
  [...new Set([...made, ...fileMentions(text)])].slice(0, mostFiles);
