import type { IncomingMessage, ServerResponse } from 'node:http';
import type { PhoneEvents } from './calls.ts';

/** The path that other pages use to send links to the app, since browsers can't open the app's own `pmr:` links. */
export const DEEP_LINK_PATH = '/open';

const SCHEME = 'pmr:';

const page = (text: string) => `<!doctype html>
<meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Tovra Home</title>
<style>:root { color-scheme: light dark } body { font: 1.1rem/1.5 system-ui; margin: 3rem 1.5rem; text-align: center }</style>
<p>${text}</p>`;
const ENGLISH = 'Continue in the app. You can close this window.';
const GERMAN = 'In der App geht es weiter. Du kannst dieses Fenster schließen.';

/**
 * Handles a link from outside the app, such as `/open?link=pmr%3A%2F%2Flink%2Falexa`. If the app is open, it receives
 * the link. If not, it starts in this window. The app decides which screens a link may open.
 */
export function openDeepLink(
  request: IncomingMessage,
  response: ServerResponse,
  app: PhoneEvents | null,
): void {
  // Only accepts links that a user has followed, not requests for images or frames in other pages.
  const { 'sec-fetch-dest': destination = 'document', 'accept-language': language = '' } = request.headers;
  if (destination !== 'document') throw new Error('The app can only be opened by following a link');
  const link = new URL(new URL(`http://phone${request.url}`).searchParams.get('link') ?? '');
  if (link.protocol !== SCHEME)
    throw new Error(`Cannot open "${link.protocol}" links here, only "${SCHEME}"`);
  // Two leading slashes would lead to another site, and browsers treat a backslash as a slash.
  const place = `/${link.host}${link.pathname}${link.search}`.replace(/^[/\\]+/, '/');
  response.setHeader('Cache-Control', 'no-store');
  if (app) {
    app.linkCame(place);
    response.setHeader('Content-Type', 'text/html; charset=utf-8');
    response.end(page(/^de\b/i.test(language) ? GERMAN : ENGLISH));
  } else response.writeHead(303, { Location: place }).end();
}
