export interface Span {
  text: string;
  /** Between two markers, so it stands out and can be pressed. */
  marked: boolean;
  /** Address that the text leads to. */
  link?: string;
}

const LINK = /<link:([\s\S]*?)\/>([\s\S]*?)<link>/;

/** Cuts a text at its markers. A piece that holds a link keeps only the link's text. */
export const parseSpans = (data: string, splitter: string): Span[] =>
  data.split(splitter).map((piece, index) => {
    const marked = index % 2 === 1;
    const link = LINK.exec(piece);
    return link ? { text: link[2] ?? '', marked, link: link[1] ?? '' } : { text: piece, marked };
  });
