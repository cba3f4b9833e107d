/*
 * Gives each example the name by which the kit page's `only` query selects it. The names must
 * match exactly, such as `LongList`, and the page shows the examples in the order of these keys.
 */
import type { ComponentType } from 'react';
import { Buttons } from './examples/buttons';
import { Cards } from './examples/cards';
import { Containers } from './examples/containers';
import { EmptyLists } from './examples/emptyLists';
import { Forms } from './examples/forms';
import { CrashScreen, Layouts, LongList } from './examples/layouts';
import { Pickers } from './examples/pickers';
import { Rows } from './examples/rows';
import { Texts } from './examples/texts';

export const examples: Record<string, ComponentType> = {
  Texts,
  Buttons,
  Rows,
  Forms,
  Pickers,
  Cards,
  Layouts,
  LongList,
  EmptyLists,
  Containers,
  CrashScreen,
};
