import type { Answer } from '../../server/answer.ts';

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** HTML that is safe to insert into a page. Only create it with `html`, which escapes values. */
export class Markup {
  constructor(readonly text: string) {}
}

/** A template tag for HTML that escapes all values, except for those that are `Markup`. */
export function html(parts: TemplateStringsArray, ...values: unknown[]): Markup {
  const write = (value: unknown): string => {
    if (value instanceof Markup) return value.text;
    if (Array.isArray(value)) return value.map(write).join('');
    return String(value ?? '').replace(/[&<>"']/g, (sign) => ENTITIES[sign]!);
  };
  return new Markup(
    parts.map((part, index) => part + (index < values.length ? write(values[index]) : '')).join(''),
  );
}

const STYLE = `
  :root { color-scheme: light dark; }
  body { font: 1.05rem/1.55 system-ui, sans-serif; max-width: 40rem; margin: 0 auto; padding: 2.5rem 1.25rem; }
  h1 { line-height: 1.2; }
  article { border: 1px solid #8886; border-radius: .75rem; padding: 1rem 1.25rem; margin: 1rem 0; }
  small { opacity: .75; }
  input { display: block; width: 100%; box-sizing: border-box; font: inherit; padding: .6rem; margin: .4rem 0 1rem; }
  button { font: inherit; padding: .6rem 1.2rem; }
`;

export interface Page {
  title: string;
  body: Markup;
  status?: number;
  /** The interval in seconds at which the page reloads. By default, it doesn't. */
  refresh?: number;
  language?: string;
}

export const page = ({ title, body, status, refresh, language = 'en' }: Page): Answer => ({
  status,
  type: 'text/html; charset=utf-8',
  content: html`<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
${refresh ? html`<meta http-equiv="refresh" content="${refresh}">` : ''}
<title>${title}</title>
<style>${new Markup(STYLE)}</style>
<h1>${title}</h1>
${body}
</html>
`.text,
});
