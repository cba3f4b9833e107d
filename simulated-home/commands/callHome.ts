import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type ControlTicket, ticketPath } from '../control.ts';

/**
 * Sends a request to the running simulated home whose data is in HOME_FOLDER, by default the one that `npm start` runs.
 * Throws if the request fails.
 */
export async function callHome(method: string, path: string, body?: object): Promise<unknown> {
  const folder = process.env.HOME_FOLDER ?? join(import.meta.dirname, '..', '..', '.data', 'home');
  let ticket: ControlTicket;
  try {
    ticket = JSON.parse(readFileSync(ticketPath(folder), 'utf8'));
  } catch {
    throw new Error(`No home is running in ${folder}. Start one with "npm start".`);
  }
  const answer = await fetch(ticket.url + path, {
    method,
    headers: { 'X-Home-Token': ticket.token },
    body: body && JSON.stringify(body),
  }).catch(() => {
    throw new Error(`The home at ${ticket.url} does not answer. Is it still running?`);
  });
  const result = (await answer.json()) as { message?: string };
  if (!answer.ok) throw new Error(result.message);
  return result;
}
