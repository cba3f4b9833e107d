/** A text in the app's languages. English comes first, and is also used where a translation is missing. */
export type TextPair = readonly [en: string, de: string, ...more: string[]];

export interface TextTree {
  readonly [name: string]: TextPair | TextTree;
}
