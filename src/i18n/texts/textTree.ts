/** One text in both languages of the app, English first. */
export type TextPair = readonly [en: string, de: string];

/** Texts by name, grouped as deep as a subject needs. */
export interface TextTree {
  readonly [name: string]: TextPair | TextTree;
}
