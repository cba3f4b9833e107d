import type { IncomingMessage, ServerResponse } from 'node:http';
import type { PhoneEvents } from './calls.ts';

/** Where other pages send links to the app; browsers open none of its own kind. */
export const DOOR = '/open';

const SCHEME = 'pmr:';

const page = (text: string) => `<!doctype html>
<meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Tovra Home</title>
<style>:root { color-scheme: light dark } body { font: 1.1rem/1.5 system-ui; margin: 3rem 1.5rem; text-align: center }</style>
<p>${text}</p>`;
const ENGLISH = 'It goes on in the app. You can close this window.';
const GERMAN = 'In der App geht es weiter. Du kannst dieses Fenster schließen.';

/**
 * Takes a link from outside, as `/open?link=pmr%3A%2F%2Flink%2Falexa`: the open app gets it, or else one
 * starts with it here. The app decides where a link may lead.
 */
export function openDoor(request: IncomingMessage, response: ServerResponse, app: PhoneEvents | null): void {
  // A person follows a link; a picture or a frame of some page is nobody's wish.
  const { 'sec-fetch-dest': destination = 'document', 'accept-language': language = '' } = request.headers;
  if (destination !== 'document') throw new Error('Only a person opens the app');
  const link = new URL(new URL(`http://phone${request.url}`).searchParams.get('link') ?? '');
  if (link.protocol !== SCHEME) throw new Error(`This phone opens only "${SCHEME}" links here`);
  // Two slashes would begin the address of another site, and browsers take a backslash for one.
  const place = `/${link.host}${link.pathname}${link.search}`.replace(/^[/\\]+/, '/');
  response.setHeader('Cache-Control', 'no-store');
  if (app) {
    app.linkCame(place);
    response.setHeader('Content-Type', 'text/html; charset=utf-8');
    response.end(page(/^de\b/i.test(language) ? GERMAN : ENGLISH));
  } else response.writeHead(303, { Location: place }).end();
}
