import { expect, it } from 'vitest';
import * as animations from './index';

// The picture gallery shows whatever the index contains, so nothing else would fail if one of these were lost. The type
// check finds all others, because screens import them.
it('the index contains the animations that only the picture gallery shows', () => {
  const animationsOfGallery = [
    'COMPLETED_VACUUM',
    'MUSIC_SYNC_DISCO_ACTIVE',
    'MUSIC_SYNC_DISCO_INACTIVE',
    'MUSIC_SYNC_NOTE',
  ];

  const missing = animationsOfGallery.filter((name) => !(name in animations));
  expect(missing).toEqual([]);
});
