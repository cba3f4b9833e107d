import { beforeEach, describe, expect, it, vi } from 'vitest';
import { announce } from './announce';

/** A screen reader reads texts aloud that appear in a certain element, the live region. */
describe('two announcements at the same time', () => {
  const announcedTexts = () => {
    const region = document.querySelector('[aria-live]')!;
    return Array.from(region.children, ({ textContent }) => textContent);
  };

  beforeEach(() => {
    document.body.innerHTML = '';
    vi.useFakeTimers();
    announce('Lamp updated');
    announce('Changes saved');
    return () => vi.useRealTimers();
  });

  it('are added to the region after a moment, because only changes are read aloud', () => {
    expect(announcedTexts()).toEqual(['', '']);

    vi.advanceTimersByTime(200);

    expect(announcedTexts()).toEqual(['Lamp updated', 'Changes saved']);
  });

  it('are gone within ten seconds, so that they aren’t read again', () => {
    vi.advanceTimersByTime(200 + 10_000);

    expect(announcedTexts()).toEqual([]);
  });
});
