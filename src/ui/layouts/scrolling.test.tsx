/*
 * Checks in a browser when a tab screen scrolls, and what it tells the rest of the app about that.
 * Each test opens a `ScreenLayout` through `openScreen` and then works with the area that scrolls
 * around a tagged view. Content of 900 points is too high for the screen, while 500 points fit
 * even with the header and `bottomElement`.
 */
import { ScrollView, Text, View } from 'react-native';
import { describe, expect, it, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ScreenLayout } from './ScreenLayout';
import { canScroll, getReportedScrolling, openScreen, scrollAreaOf, scrollDown } from './testing/openScreen';

// In these tests, the height of a screen is 700 points.

describe('a scrolling screen', () => {
  const openScrollingScreen = async ({ contentHeight }: { contentHeight: number }) => {
    await openScreen(
      <ScreenLayout screenBehavior={{ type: 'scroll', bottomElement: <Text>Below the content</Text> }}>
        <View testID="content" style={{ height: contentHeight }} />
      </ScreenLayout>,
    );
    await expect.element(page.getByText('Below the content')).toBeVisible();
  };

  it('scrolls if its content is higher than the screen', async () => {
    await openScrollingScreen({ contentHeight: 900 });

    await expect.poll(() => canScroll('content')).toBe(true);
  });

  it('doesn’t scroll if its content fits', async () => {
    await openScrollingScreen({ contentHeight: 500 });

    await expect.poll(() => canScroll('content')).toBe(false);
  });

  it('tells the rest of the app that it is scrolled down, until it is closed', async () => {
    await openScrollingScreen({ contentHeight: 900 });

    // 50 points are beyond the reported offset's limit of 30, so the result doesn't depend on the
    // exact distance.
    await scrollDown('content', 50);
    await expect.poll(getReportedScrolling).toBe('scrolled down');

    // Without a `headerConfig`, the layout shows an icon that navigates back, and removing the
    // screen resets the reported state.
    await userEvent.click(page.getByRole('button', { name: 'back' }));
    await expect.poll(getReportedScrolling).toBe('no longer scrolled down');
  });
});

test('a list scrolls inside a screen that doesn’t scroll itself', async () => {
  const withoutScrolling = { type: 'standart' } as const;
  await openScreen(
    <ScreenLayout screenBehavior={withoutScrolling}>
      <ScrollView>
        <View testID="row" style={{ height: 900 }} />
      </ScrollView>
    </ScreenLayout>,
  );
  await expect.element(page.getByTestId('row')).toBeInTheDocument();

  const list = scrollAreaOf('row');
  await expect.poll(() => list.clientHeight).toBeLessThan(700); // so the list fits on the screen
  expect(canScroll('row')).toBe(true);
});
