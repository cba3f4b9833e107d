/** One text in the languages of the app, English first. It stands in for those that are missing. */
export type TextPair = readonly [en: string, de: string, ...more: string[]];

/** Texts by name, grouped as deep as a subject needs. */
export interface TextTree {
  readonly [name: string]: TextPair | TextTree;
}
