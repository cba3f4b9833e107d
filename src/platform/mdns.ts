import type { MdnsService } from '../../phone/calls';
import { callPhone, phoneEvents, phoneLink } from './phoneLink';

export type { MdnsService };

const running = new Set<string>();

// A phone that was lost and came back has forgotten what it was looking for.
phoneLink.onStateChange((state) => {
  if (state !== 'connected') return;
  for (const type of running) callPhone('mdnsScan', type).catch(() => running.delete(type));
});

/** Looks for services such as "_pmrrest._tcp"; a new scan reports the known ones afresh. */
export async function startMdnsScan(type: string): Promise<void> {
  await callPhone('mdnsScan', type);
  running.add(type);
}

export async function stopMdnsScan(type: string): Promise<void> {
  running.delete(type);
  await callPhone('mdnsStop', type);
}

export function onMdnsService(type: string, listener: (service: MdnsService) => void): () => void {
  return phoneEvents.mdnsFound.listen((of, service) => {
    if (of === type) listener(service);
  });
}
