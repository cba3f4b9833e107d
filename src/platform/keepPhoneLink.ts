import { type PhoneChannel, phoneLink } from './phoneLink';

const FIRST_RETRY_AFTER = 50;
const LONGEST_RETRY_AFTER = 1000;

/**
 * Connects to the phone, and again whenever it was lost, until the returned function is
 * called or another page takes the phone over. `open` learns whether this page held it before.
 */
export function keepPhoneLink(open: (isReturning: boolean) => Promise<PhoneChannel>): () => void {
  let isStopped = false;
  let hasHeld = false;
  let failures = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;

  async function connect() {
    try {
      const channel = await open(hasHeld);
      if (isStopped) return channel.close();
      hasHeld = true;
      failures = 0;
      phoneLink.attach(channel);
    } catch {
      if (isStopped) return;
      phoneLink.lose(); // the first attempt too: the user is to know why nothing happens
      retry = setTimeout(connect, Math.min(FIRST_RETRY_AFTER * 2 ** failures++, LONGEST_RETRY_AFTER));
    }
  }

  const stopListening = phoneLink.onStateChange((state) => {
    if (state === 'lost' && hasHeld) {
      clearTimeout(retry);
      retry = setTimeout(connect, 0);
    }
  });
  connect();

  return () => {
    isStopped = true;
    clearTimeout(retry);
    stopListening();
    phoneLink.reset();
  };
}
