import { View } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { RevealOnPress } from './testing/RevealOnPress';
import { freezeTouchTime, tap, touch } from './testing/touch';

// An impatient user taps twice. If the first tap opens a page, the second one must not press a button in it by accident.
describe('just after a tap has opened a page', () => {
  const report = vi.fn();

  beforeEach(async () => {
    report.mockClear();
    drawPage(
      <PhoneScreen>
        <RevealOnPress label="Open the page">
          <View
            focusable
            onStartShouldSetResponder={() => true} // reacts to touches
            onResponderGrant={() => report('the page is touched')}
            onPointerCancel={() => report('the browser scrolls')} // scrolling cancels the pointer
            style={{ height: 200 }}
          />
        </RevealOnPress>
      </PhoneScreen>,
    );
    freezeTouchTime(); // makes the next tap a quick one, even on a busy machine
    await tap(50, 50); // opens the page
  });

  test('a second quick tap is ignored', async () => {
    await tap(50, 50);

    expect(report).not.toHaveBeenCalled();
  });

  // While the finger slides, the user already sees the page, and wants to scroll it.
  test('a second quick touch reaches the page if the finger slides', async () => {
    await touch('touchStart', 50, 50);
    for (const x of [60, 80, 110]) await touch('touchMove', x, 50);
    await touch('touchEnd');

    expect(report.mock.calls).toEqual([['the page is touched'], ['the browser scrolls']]);
  });
});
