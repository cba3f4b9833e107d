/*
 * Opens modals and tab screens in a browser and checks their header buttons, the back key, form
 * submission from the header, keyboard dismissal and scrolling. Every test goes through
 * `openScreen`, which navigates from an empty screen to a new one with the given content, so there
 * is a screen to return to. Navigation and layout finish some time later, so assertions that
 * depend on them wait or poll. The scrolling tests read the page's own heights, and the value that
 * `ScrollReporter` copies into the shared `scroller`.
 */
import type { ReactNode } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigationRef } from '#/core/navigation/navigation';
import { pressBackKey } from '#/platform/backKey';
import { AppForm } from '../forms/AppForm';
import { AppFormInput } from '../forms/AppFormInput';
import { AppSubmitButton } from '../forms/AppSubmitButton';
import { Input } from '../Input';
import { renderInKit } from '../kitPage/renderInKit';
import { TestScreens } from '../navigation/testing/TestScreens';
import { ScrollProvider } from '../scroll/ScrollProvider';
import { useScroller } from '../scroll/scrollContext';
import { actionHeader, closeHeader, preDefinedHeaderCombinations } from './headerConfig';
import { ModalLayout } from './ModalLayout';
import { ScreenLayout } from './ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from './screenBehavior';

const {
  default: withoutScrolling,
  inputOnly,
  inputWithKeyboardDismiss,
} = preDefinedScreenBehaviorCombinations;

describe.each([
  ['left', 'leftElementOnly'],
  ['right', 'rightElementOnly'],
] as const)('a close button on the %s of the header', (side, variant) => {
  const headerConfig = { variant, element: preDefinedHeaderCombinations.standardClose };
  const button = page.getByRole('button', { name: 'close' });

  beforeEach(() => openScreen(<ModalLayout headerConfig={headerConfig} screenBehavior={withoutScrolling} />));

  it('is 20 pixels from the edge of the screen', async () => {
    // `element()` and the measurement below don't wait, so the button has to be on the page first.
    await expect.element(button).toBeVisible();

    const { left, right } = button.element().getBoundingClientRect();
    // For the right side, a button that ends at 380 in a window 400 pixels wide has a distance of
    // 20.
    const distance = side === 'left' ? left : window.innerWidth - right;
    expect(distance).toBe(20);
  });

  it('returns to the previous screen', async () => {
    await userEvent.click(button);

    await expect.poll(getOpenScreen).toBe('previous screen');
  });
});

test('a modal handles the back key only while it is open', async () => {
  await openScreen(
    <ModalLayout headerConfig={{ variant: 'blankHeader' }} screenBehavior={withoutScrolling} />,
  );

  // The modal adds its handler in a focus effect, which may run after the navigation has been
  // reported, so the press is repeated until something handles it.
  await expect.poll(pressBackKey).toBe(true);
  await expect.poll(getOpenScreen).toBe('previous screen');

  // The handler goes away when the modal loses the focus, so nothing takes this press.
  await expect.poll(pressBackKey).toBe(false);
});

test('a button in the header can submit the form on the screen', async () => {
  const submit = vi.fn();
  const header = actionHeader('arrow', <AppSubmitButton text="Save" />);
  // The navigator draws the save button outside `AppForm`. It only finds the form because
  // `withFormContext` passes the context on to the header.
  await openScreen(
    <AppForm initialValues={{ name: '' }} onSubmit={submit}>
      <ModalLayout headerConfig={header} screenBehavior={inputOnly} withFormContext>
        <AppFormInput name="name" label="Name" />
      </ModalLayout>
    </AppForm>,
  );

  await userEvent.fill(page.getByLabelText('Name'), 'Attic');
  await userEvent.click(page.getByRole('button', { name: 'Save' }));

  await vi.waitFor(() => expect(submit).toHaveBeenCalledExactlyOnceWith({ name: 'Attic' }));
});

// A phone shows its keyboard while a text field has the focus.
describe('a text field with the focus', () => {
  const field = page.getByLabelText('Name');

  beforeEach(async () => {
    await openScreen(
      <ModalLayout headerConfig={closeHeader} screenBehavior={inputWithKeyboardDismiss}>
        <Input label="Name" />
        <Text>Outside</Text>
      </ModalLayout>,
    );
    await userEvent.click(field);
    await expect.element(field).toHaveFocus();
  });

  it('keeps the focus when the user presses it again', async () => {
    await userEvent.click(field);

    await expect.element(field).toHaveFocus();
  });

  it('loses the focus when the user presses anything else, which closes the keyboard', async () => {
    // The text handles no presses itself, so this one reaches the view in `ScreenFrame` that calls
    // `onScreenTap`.
    await userEvent.click(page.getByText('Outside'));

    await expect.element(field).not.toHaveFocus();
  });
});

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
    await openScrollingScreen({ contentHeight: SCREEN_HEIGHT + 200 });

    await expect.poll(() => canScroll('content')).toBe(true);
  });

  it('doesn’t scroll if its content fits', async () => {
    await openScrollingScreen({ contentHeight: SCREEN_HEIGHT - 200 });

    await expect.poll(() => canScroll('content')).toBe(false);
  });

  it('reports to the rest of the app that it is scrolled down, until it is closed', async () => {
    await openScrollingScreen({ contentHeight: SCREEN_HEIGHT + 200 });
    // An area that can't scroll yet would clamp `scrollTop` to 0, so the layout has to be ready
    // before it is set.
    await expect.poll(() => canScroll('content')).toBe(true);

    scrollAreaOf('content').scrollTop = 50;
    await expect.poll(() => scroller).toMatchObject({ visible: true, offset: 30, opacity: 1 }); // 30 is the maximum

    // Going back fires `beforeRemove`, on which `ScreenLayout` calls `reset`. The offset and
    // opacity keep their last values, and only `visible` changes.
    await userEvent.click(page.getByRole('button', { name: 'back' }));
    await expect.poll(() => scroller).toMatchObject({ visible: false, offset: 30, opacity: 1 });
  });
});

test('a list scrolls inside a screen that doesn’t scroll itself', async () => {
  await openScreen(
    <ScreenLayout screenBehavior={{ type: 'standart' }}>
      <ScrollView>
        <View testID="row" style={{ height: SCREEN_HEIGHT + 200 }} />
      </ScrollView>
    </ScreenLayout>,
  );
  await expect.element(page.getByTestId('row')).toBeInTheDocument();

  // The row is 900 points high. If the screen let the list grow to that height, the list would
  // have nothing to scroll.
  const list = scrollAreaOf('row');
  await expect.poll(() => list.clientHeight).toBeLessThan(SCREEN_HEIGHT); // so the list fits on the screen
  expect(canScroll('row')).toBe(true);
});

/**
 * The tests above can use this although it is declared later, because their callbacks run after
 * the whole module.
 */
const SCREEN_HEIGHT = 700;
const getOpenScreen = () => navigationRef.getCurrentRoute()?.name;

/** What the rest of the app knows about the scrolling of the open screen. */
let scroller: ReturnType<typeof useScroller>;
/**
 * Sits beside the screens rather than in one, so it keeps reporting after the tested screen has
 * closed.
 */
function ScrollReporter() {
  scroller = useScroller();
  return null;
}

/** Opens a new screen with this content on top of the previous one. */
async function openScreen(content: ReactNode) {
  renderInKit(
    <ScrollProvider>
      <ScrollReporter />
      <View style={{ height: SCREEN_HEIGHT }}>
        <TestScreens screens={{ 'previous screen': null, 'new screen': content }} />
      </View>
    </ScrollProvider>,
  );
  // Navigating before the container is ready would have no effect.
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigationRef.navigate('new screen' as never); // not one of the app's own routes
  await expect.poll(getOpenScreen).toBe('new screen');
}

/** Returns the area that scrolls when the user scrolls this element. */
function scrollAreaOf(testId: string): Element {
  let element: Element | null = page.getByTestId(testId).element();
  while (element && getComputedStyle(element).overflowY !== 'auto') element = element.parentElement;
  return element!;
}

function canScroll(testId: string): boolean {
  // For content that fits, the browser reports a `scrollHeight` equal to `clientHeight`, so 500
  // points in an area of 600 give 600 > 600, which is false.
  const { scrollHeight, clientHeight } = scrollAreaOf(testId);
  return scrollHeight > clientHeight;
}
