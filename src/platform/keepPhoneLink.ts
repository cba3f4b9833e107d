import { type PhoneChannel, phoneLink } from './phoneLink';

const FIRST_RETRY_DELAY = 50;
const MAX_RETRY_DELAY = 1000;

/**
 * Connects to the phone, and reconnects whenever the connection is lost, until the returned function is called or
 * another page takes the phone over. `isReturning` is true if this page was connected before.
 */
export function keepPhoneLink(open: (isReturning: boolean) => Promise<PhoneChannel>): () => void {
  let isStopped = false;
  let wasConnected = false;
  let failures = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;

  async function connect() {
    try {
      const channel = await open(wasConnected);
      if (isStopped) return channel.close();
      wasConnected = true;
      failures = 0;
      phoneLink.attach(channel);
    } catch {
      if (isStopped) return;
      phoneLink.markLost(); // even after the first attempt, so that the user knows why nothing happens
      retry = setTimeout(connect, Math.min(FIRST_RETRY_DELAY * 2 ** failures++, MAX_RETRY_DELAY));
    }
  }

  const stopListening = phoneLink.onStateChange((state) => {
    if (state === 'lost' && wasConnected) {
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
