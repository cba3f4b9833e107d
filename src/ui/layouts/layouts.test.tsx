import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { pressBackKey } from '#/platform/backKey';
import { AppForm } from '../forms/AppForm';
import { AppFormInput } from '../forms/AppFormInput';
import { AppSubmitButton } from '../forms/AppSubmitButton';
import { Input } from '../Input';
import { renderInKit } from '../kitPage/renderInKit';
import { ScrollProvider } from '../scroll/ScrollProvider';
import { useScroller } from '../scroll/scrollContext';
import { preDefinedHeaderCombinations } from './headerConfig';
import { ModalLayout } from './ModalLayout';
import { ScreenLayout } from './ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from './screenBehavior';

const { standardClose, standardArrow } = preDefinedHeaderCombinations;
const button = (name: string) => page.getByRole('button', { name });

describe('a header with a single button', () => {
  it.each([
    ['left', 'leftElementOnly'],
    ['right', 'rightElementOnly'],
  ] as const)('shows it at the %s edge', async (side, variant) => {
    await openScreen(
      <ModalLayout headerConfig={{ variant, element: standardClose }} screenBehavior={{ type: 'default' }} />,
    );
    await expect.element(button('close')).toBeVisible();

    const { left, right } = button('close').element().getBoundingClientRect();
    const margin = side === 'left' ? left : window.innerWidth - right;
    expect(margin).toBe(20);
  });

  it.each(['leftElementOnly', 'rightElementOnly'] as const)(
    'returns to the previous screen when the button is pressed: %s',
    async (variant) => {
      await openScreen(
        <ModalLayout
          headerConfig={{ variant, element: standardClose }}
          screenBehavior={{ type: 'default' }}
        />,
      );

      await userEvent.click(button('close'));

      await expect.poll(openRoute).toBe('first');
    },
  );
});

test('a modal handles the back key only while it is open', async () => {
  await openScreen(
    <ModalLayout headerConfig={{ variant: 'blankHeader' }} screenBehavior={{ type: 'default' }} />,
  );

  // `pressBackKey` returns whether anything has handled the key. The modal needs a moment until it listens.
  await vi.waitFor(() => expect(pressBackKey()).toBe(true));

  await expect.poll(openRoute).toBe('first');
  await vi.waitFor(() => expect(pressBackKey()).toBe(false));
});

test('a button in the header can submit the screen’s form', async () => {
  const onSubmit = vi.fn();
  const saveButton = { type: 'custom', component: <AppSubmitButton text="Save" /> } as const;
  await openScreen(
    <AppForm initialValues={{ name: '' }} onSubmit={onSubmit}>
      <ModalLayout
        withFormContext
        headerConfig={{
          variant: 'leftAndRightElement',
          elements: { left: standardArrow, right: saveButton },
        }}
        screenBehavior={{ type: 'input' }}
      >
        <AppFormInput name="name" label="Name" />
      </ModalLayout>
    </AppForm>,
  );

  await userEvent.fill(page.getByLabelText('Name'), 'Attic');
  await userEvent.click(button('Save'));

  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledExactlyOnceWith({ name: 'Attic' }));
});

describe('a text field with the focus, and so with an open keyboard', () => {
  const field = page.getByLabelText('Name');

  beforeEach(async () => {
    await openScreen(
      <ModalLayout
        headerConfig={{ variant: 'blankHeader' }}
        screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
      >
        <Input label="Name" />
        <Text>Outside</Text>
      </ModalLayout>,
    );
    await userEvent.click(field);
    await expect.element(field).toHaveFocus();
  });

  it('keeps the focus when it is pressed', async () => {
    await userEvent.click(field);

    await expect.element(field).toHaveFocus();
  });

  it('loses the focus when the user presses anything else', async () => {
    await userEvent.click(page.getByText('Outside'));

    await expect.element(field).not.toHaveFocus();
  });
});

describe('a scrolling screen, 700 points high', () => {
  const openScrollingScreen = ({ contentHeight }: { contentHeight: number }) =>
    openScreen(
      <ScreenLayout screenBehavior={{ type: 'scroll', bottomElement: <Text>Below</Text> }}>
        <View testID="content" style={{ height: contentHeight }} />
      </ScreenLayout>,
    );

  it('scrolls if its content is higher', async () => {
    await openScrollingScreen({ contentHeight: 900 });

    await expect.poll(() => canScroll('content')).toBe(true);
  });

  it('doesn’t scroll if its content fits', async () => {
    await openScrollingScreen({ contentHeight: 500 });
    await expect.element(page.getByText('Below')).toBeVisible();

    await expect.poll(() => canScroll('content')).toBe(false);
  });

  it('tells the rest of the app that it is scrolled down, until it is closed', async () => {
    await openScrollingScreen({ contentHeight: 900 });
    await expect.poll(() => canScroll('content')).toBe(true);
    const HIGHEST_REPORTED_OFFSET = 30;

    scrollAreaOf('content').scrollTop = 50;
    await expect
      .poll(() => reported)
      .toMatchObject({ visible: true, offset: HIGHEST_REPORTED_OFFSET, opacity: 1 });

    await userEvent.click(button('back'));
    await expect
      .poll(() => reported)
      .toMatchObject({ visible: false, offset: HIGHEST_REPORTED_OFFSET, opacity: 1 });
  });
});

test('a list can scroll inside a screen that doesn’t scroll itself', async () => {
  await openScreen(
    <ScreenLayout screenBehavior={{ type: 'standart' }}>
      <ScrollView>
        <View testID="row" style={{ height: 900 }} />
      </ScrollView>
    </ScreenLayout>,
  );
  await expect.element(page.getByTestId('row')).toBeInTheDocument();

  const list = () => scrollAreaOf('row');
  await expect.poll(() => list().clientHeight).toBeLessThan(700); // the height of the screen
});

const Stack = createStackNavigator();
const navigation = createNavigationContainerRef<{ first: undefined; second: undefined }>();
const openRoute = () => navigation.getCurrentRoute()?.name;

let content: ReactNode;
const FirstScreen = () => null;
const SecondScreen = () => content;

/** Opens a screen with this content on top of another one. Both are 700 points high. */
async function openScreen(secondScreen: ReactNode) {
  content = secondScreen;
  renderInKit(
    <ScrollProvider>
      <ScrollReporter />
      <View style={{ height: 700 }}>
        <NavigationContainer ref={navigation}>
          <Stack.Navigator screenOptions={{ animation: 'none' }}>
            <Stack.Screen name="first" component={FirstScreen} />
            <Stack.Screen name="second" component={SecondScreen} />
          </Stack.Navigator>
        </NavigationContainer>
      </View>
    </ScrollProvider>,
  );
  await expect.poll(() => navigation.isReady()).toBe(true);
  navigation.navigate('second');
  await expect.poll(openRoute).toBe('second');
}

/** What the rest of the app knows about scrolling. `visible` means that a screen is scrolled down. */
let reported: ReturnType<typeof useScroller>;
function ScrollReporter() {
  reported = useScroller();
  return null;
}

/** Returns the area that scrolls when the user scrolls this element. */
function scrollAreaOf(testId: string): Element {
  let element: Element | null = page.getByTestId(testId).element();
  while (element && getComputedStyle(element).overflowY !== 'auto') element = element.parentElement;
  return element!;
}

function canScroll(testId: string): boolean {
  const { scrollHeight, clientHeight } = scrollAreaOf(testId);
  return scrollHeight > clientHeight;
}
