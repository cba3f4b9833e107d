/** Screen readers and the browser's own translation take the screen for text in this language. */
export function setPageLanguage(language: string): void {
  if (globalThis.document) document.documentElement.lang = language;
}
