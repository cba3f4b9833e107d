import type { RouteName } from './navigation';

const names = new Set<string>();

/** The app's tables of screens tell here which ones there are, by their route names. */
export function announceScreens(...tables: object[]): void {
  for (const name of tables.flatMap(Object.keys)) names.add(name);
}

/** Whether the app has this screen. What leads to a missing one hides or does nothing. */
export const hasScreen = (name: RouteName): boolean => names.has(name);
