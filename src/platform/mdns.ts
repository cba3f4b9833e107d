import type { MdnsService } from '../../phone/calls';
import { callPhone, phoneEvents } from './phoneLink';

export type { MdnsService };

/** Looks for services such as "_pmrrest._tcp"; a new scan reports the known ones afresh. */
export const startMdnsScan = (type: string): Promise<void> => callPhone('mdnsScan', type);
export const stopMdnsScan = (type: string): Promise<void> => callPhone('mdnsStop', type);

export function onMdnsService(type: string, listener: (service: MdnsService) => void): () => void {
  return phoneEvents.mdnsFound.listen((of, service) => {
    if (of === type) listener(service);
  });
}
