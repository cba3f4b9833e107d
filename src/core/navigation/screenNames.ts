import type { RouteName } from './navigation';

const names = new Set<string>();

/** The keys of the tables are route names. */
export function registerScreens(...tables: object[]): void {
  for (const name of tables.flatMap(Object.keys)) names.add(name);
}

/** Buttons that lead to a missing screen are hidden or do nothing. */
export const hasScreen = (name: RouteName): boolean => names.has(name);
