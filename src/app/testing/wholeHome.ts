import { listsInStore, normalizeHome, type WholeHome } from './normalizeHome';
import { cloud, type Phone } from './phonesOfOneCloud';

export const account = () =>
  cloud.data.value.accounts.find(({ email }) => email === cloud.demoAccount.email)!;

export const savedRooms = () => account().settings.rooms.map(({ name }) => name);

export const homeOf = (phone: Phone): WholeHome => normalizeHome(listsInStore(phone.store.getState()));

export function homeInCloud(): WholeHome {
  const { settings, effects } = account();
  const { configuration: _, ...lists } = settings;
  return normalizeHome({ ...lists, effects });
}
