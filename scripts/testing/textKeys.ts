import type { TranslationTable } from '../../src/i18n/tables.ts';
import { serverTable } from '../serverTexts.ts';

const texts = serverTable('en');
const knownKeys = listKeys(texts);

/** Returns the keys of the texts that a file uses: the arguments of `t`, and all strings that begin with a section. */
export function findTextKeys(source: string): string[] {
  const code = source.replace(/\/\*.*?\*\//gs, ''); // without block comments
  // Such as t('Loop')
  const shownAtOnce = code.matchAll(/\bt\(\s*(?<quote>['"`])(?<key>[^'"`]+)\k<quote>/g);
  // Such as 'common:yes', `setting:${theme.id}` and also '12:30', which has no section of the texts
  const strings = code.matchAll(/(?<quote>['"`])(?<key>(?<section>\w+):(\w|:|\$\{[^}]*\})+)\k<quote>/g);
  const withSection = [...strings].filter(({ groups }) => groups!.section! in texts);
  const keys = [...shownAtOnce, ...withSection].map(({ groups }) => groups!.key!);
  return [...new Set(keys)];
}

/** Whether there is a text with this key. An expression in it, as in "setting:${theme.id}", stands for anything. */
export function textExists(key: string): boolean {
  if (!key.includes('${')) return knownKeys.includes(key);
  const pattern = new RegExp(`^${key.replace(/\$\{[^}]*\}/g, '.+')}$`);
  return knownKeys.some((known) => pattern.test(known));
}

/** Returns the keys of all texts in a table, such as "common:note". */
function listKeys(table: TranslationTable, section = ''): string[] {
  return Object.entries(table).flatMap(([name, node]) =>
    typeof node === 'string' ? [`${section}${name}`] : listKeys(node, `${section}${name}:`),
  );
}
