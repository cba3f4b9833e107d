import type { TFunction } from 'i18next';
import type { SortingTexts } from '#/platform/SortableList';

/** What a screen reader says while the steps of an effect are put in another order. */
export function describeSorting(t: TFunction): SortingTexts {
  const sayWith = (text: string) => (place: number) => t(`effect:sorting:${text}`, { place });
  return {
    handle: sayWith('handle'),
    howTo: t('effect:sorting:how_to'),
    lifted: sayWith('lifted'),
    moved: sayWith('moved'),
    dropped: sayWith('dropped'),
    putBack: sayWith('put_back'),
  };
}
