import { listsInStore, normalizeHome, type WholeHome } from './normalizeHome';
import { accountInCloud, type Phone } from './phonesOfOneCloud';

/** Returns everything that a phone shows of a home. */
export const homeOf = (phone: Phone): WholeHome => normalizeHome(listsInStore(phone.store.getState()));

/** Returns everything that the cloud has stored of a home. */
export function homeInCloud(): WholeHome {
  const { settings, effects } = accountInCloud();
  const { configuration: _, ...lists } = settings;
  return normalizeHome({ ...lists, effects });
}
