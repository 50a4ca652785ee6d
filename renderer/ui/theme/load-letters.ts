/** Drawn before they are there, all text would be laid out twice, and move. */
export async function loadLetters(): Promise<void> {
  await document.fonts.load('1em "Hanken Grotesk Variable"').catch(() => {}); // then others stand in
}
