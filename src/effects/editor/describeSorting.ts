import type { TFunction } from 'i18next';
import type { SortingTexts } from '#/platform/SortableList';

/** Returns what a screen reader says while the user sorts the steps of an effect. */
export function describeSorting(t: TFunction): SortingTexts {
  const withPosition = (text: string) => (place: number) => t(`effect:sorting:${text}`, { place });
  return {
    handle: withPosition('handle'),
    howTo: t('effect:sorting:how_to'),
    lifted: withPosition('lifted'),
    moved: withPosition('moved'),
    dropped: withPosition('dropped'),
    putBack: withPosition('put_back'),
  };
}
