export interface Span {
  text: string;
  /** Whether the text was between two markers, and is highlighted. */
  marked: boolean;
  link?: string;
}

const LINK = /<link:([\s\S]*?)\/>([\s\S]*?)<link>/;

/** Splits a text at each `splitter`. If a piece contains a link, the text around the link is dropped. */
export const parseSpans = (data: string, splitter: string): Span[] =>
  data.split(splitter).map((piece, index) => {
    const marked = index % 2 === 1;
    const link = LINK.exec(piece);
    return link ? { text: link[2] ?? '', marked, link: link[1] ?? '' } : { text: piece, marked };
  });
