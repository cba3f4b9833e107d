import { expect } from 'vitest';
import type { OpenPhone } from './testedApp.ts';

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

  async function moveFocusTo(element: string, key: string): Promise<void> {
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

  /** Waits until the app itself has moved the focus to an element. */
  const expectFocusOn = (element: string) => expect.poll(readAnnouncement).toMatch(new RegExp(`^${element}`));

  const createPress =
    (key: string) =>
    async (element: string, { leadsTo }: { leadsTo?: string } = {}) => {
      await moveFocusTo(element, key);
      await page.keyboard.press('Enter');
      if (leadsTo) await expectFocusOn(leadsTo);
    };

  return {
    /** Moves the focus forwards to an element with the Tab key. */
    moveFocusTo: (element: string) => moveFocusTo(element, 'Tab'),
    /**
     * Moves the focus forwards to an element, and presses Enter. If `leadsTo` is given, waits until the app has moved the
     * focus to that element.
     */
    press: createPress('Tab'),
    /** The same as `press`, but moves the focus backwards. */
    pressBackwards: createPress('Shift+Tab'),
    expectFocusOn,
  };
}
