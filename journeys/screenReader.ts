import { expect } from 'vitest';
import type { OpenPhone } from './appUnderTest.ts';

/** More than the focusable elements of any screen. */
const MAX_STEPS = 80;

/**
 * Uses the app by keyboard, and reads what a screen reader announces for the focused element: its role, name and value,
 * such as "slider Color". A beginning is enough to name an element.
 */
export async function openScreenReader({ page }: OpenPhone) {
  const devTools = await page.context().newCDPSession(page);

  async function readAnnouncement(): Promise<string> {
    const { result } = await devTools.send('Runtime.evaluate', { expression: 'document.activeElement' });
    const tree = await devTools.send('Accessibility.getPartialAXTree', {
      objectId: result.objectId,
      fetchRelatives: false,
    });
    const [node] = tree.nodes;
    const valueText = node?.properties?.find(({ name }) => name === 'valuetext')?.value.value;
    return [node?.role?.value, node?.name?.value, valueText].filter(Boolean).join(' ');
  }

  async function moveFocusTo(element: string, key = 'Tab'): Promise<void> {
    const announcements: string[] = [];
    while (announcements.length < MAX_STEPS) {
      const announcement = await readAnnouncement();
      if (announcement.startsWith(element)) return;
      announcements.push(announcement);
      await page.keyboard.press(key);
    }
    throw new Error(
      `Cannot reach "${element}" with the keyboard, only ${[...new Set(announcements)].join(', ')}`,
    );
  }

  return {
    /** Moves the focus forwards to an element with the Tab key. */
    moveFocusTo: (element: string) => moveFocusTo(element),
    /** Moves the focus forwards to an element, and presses Enter. */
    async press(element: string) {
      await moveFocusTo(element);
      await page.keyboard.press('Enter');
    },
    /** Moves the focus backwards to an element, and presses Enter. */
    async pressBackwards(element: string) {
      await moveFocusTo(element, 'Shift+Tab');
      await page.keyboard.press('Enter');
    },
    /** Waits until the app itself has moved the focus to an element. */
    expectFocusOn: (element: string) => expect.poll(readAnnouncement).toMatch(new RegExp(`^${element}`)),
  };
}
