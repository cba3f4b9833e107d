import { restartApp } from './appState';
import { firstFrame } from './firstFrame';
import { keepPhoneLink } from './keepPhoneLink';
import { type PhoneChannel, phoneEvents, phoneLink } from './phoneLink';

/** The id by which the phone recognises this page after a reconnect. */
const page = crypto.randomUUID();

/** Connects the page to the phone that serves it. Call it once, when the app starts. */
export function startPhoneLink(): () => void {
  // Answers from the cloud and devices would delay the first screen.
  void phoneLink.delayCalls(firstFrame);
  phoneEvents.outdated.listen(restartApp);
  return keepPhoneLink(openChannel);
}

async function openChannel(isReturning: boolean): Promise<PhoneChannel> {
  const address = new URL('/phone', window.location.href.replace(/^http/, 'ws'));
  address.searchParams.set('page', page);
  if (isReturning) address.searchParams.set('returning', '');
  const socket = new WebSocket(address, ['phone', await getToken(isReturning)]);
  socket.binaryType = 'arraybuffer';
  await new Promise((resolve, reject) => {
    socket.onopen = resolve;
    socket.onclose = reject;
  });
  return {
    send: (message) => socket.send(message as Uint8Array<ArrayBuffer>),
    onMessage: (handler) => {
      socket.onmessage = ({ data }) => handler(new Uint8Array(data));
    },
    onClose: (handler) => {
      socket.onclose = handler;
    },
    close: () => socket.close(),
  };
}

/**
 * Returns the token that came with the page. After a reconnect, it is fetched instead, since a restarted phone has a
 * new one.
 */
async function getToken(isReturning: boolean): Promise<string> {
  const pageToken = document.querySelector<HTMLMetaElement>('meta[name="phone-token"]')?.content;
  if (pageToken && !isReturning) return pageToken;
  const answer = await fetch('/phone/token', { cache: 'no-store' });
  if (!answer.ok) throw new Error(`The phone answered ${answer.status}`);
  return answer.text();
}
