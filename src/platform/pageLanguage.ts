/** Sets the language that screen readers and the browser's translation assume for the page. */
export function setPageLanguage(language: string): void {
  if (globalThis.document) document.documentElement.lang = language;
}
