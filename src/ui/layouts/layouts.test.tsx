import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { describe, expect, it, test, vi } from 'vitest';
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
  ] as const)('shows it at the %s edge, and goes back when it is pressed', async (side, variant) => {
    await openScreen(
      <ModalLayout headerConfig={{ variant, element: standardClose }} screenBehavior={{ type: 'default' }} />,
    );

    await expect.element(button('close')).toBeVisible();
    const { left, right } = button('close').element().getBoundingClientRect();
    const margin = side === 'left' ? left : window.innerWidth - right;
    expect(margin).toBe(20);

    await userEvent.click(button('close'));
    await expect.poll(openRoute).toBe('first');
  });
});

test('a modal handles the back key only while it is open', async () => {
  await openScreen(
    <ModalLayout headerConfig={{ variant: 'blankHeader' }} screenBehavior={{ type: 'default' }} />,
  );

  await expect.poll(pressBackKey).toBe(true);
  await expect.poll(openRoute).toBe('first');
  await expect.poll(pressBackKey).toBe(false);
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

test('a press outside a text field closes the keyboard, but a press inside doesn’t', async () => {
  await openScreen(
    <ModalLayout
      headerConfig={{ variant: 'blankHeader' }}
      screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
    >
      <Input label="Name" />
      <Text>Outside</Text>
    </ModalLayout>,
  );
  const field = page.getByLabelText('Name');

  await userEvent.click(field);
  await expect.element(field).toHaveFocus();

  await userEvent.click(page.getByText('Outside'));
  await expect.element(field).not.toHaveFocus();
});

describe('a screen', () => {
  const openScrollingScreen = (contentHeight: number) =>
    openScreen(
      <ScreenLayout screenBehavior={{ type: 'scroll', bottomElement: <Text>Below</Text> }}>
        <View testID="content" style={{ height: contentHeight }} />
      </ScreenLayout>,
    );

  it('scrolls if its content is too high', async () => {
    await openScrollingScreen(900);

    await expect.poll(() => canScroll('content')).toBe(true);
  });

  it('doesn’t scroll if its content fits', async () => {
    await openScrollingScreen(500);
    await expect.element(page.getByText('Below')).toBeVisible();

    await expect.poll(() => canScroll('content')).toBe(false);
  });

  it('counts as scrolled down until it is closed', async () => {
    await openScrollingScreen(900);
    await expect.poll(() => canScroll('content')).toBe(true);

    scrollAreaOf('content').scrollTop = 50;
    // 30 is the highest offset that is reported.
    await expect.poll(() => scroller).toMatchObject({ visible: true, offset: 30, opacity: 1 });

    await userEvent.click(button('back'));
    await expect.poll(() => scroller).toMatchObject({ visible: false, offset: 30, opacity: 1 });
  });

  it('leaves the scrolling to a list inside it if its own type is "standart"', async () => {
    await openScreen(
      <ScreenLayout screenBehavior={{ type: 'standart' }}>
        <ScrollView>
          <View testID="list" style={{ height: 900 }} />
        </ScrollView>
      </ScreenLayout>,
    );
    await expect.element(page.getByTestId('list')).toBeInTheDocument();

    await expect.poll(() => scrollAreaOf('list').clientHeight).toBeLessThan(700);
  });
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

/** What screens report about their scrolling. */
let scroller: ReturnType<typeof useScroller>;
function ScrollReporter() {
  scroller = useScroller();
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
