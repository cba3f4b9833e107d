import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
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

const Stack = createStackNavigator();
const navigation = createNavigationContainerRef<{ first: undefined; second: undefined }>();
const { standardClose, standardArrow } = preDefinedHeaderCombinations;

let second: () => ReactNode;
const First = () => <Text>The first screen</Text>;
const Second = () => second();

async function open(screen: () => ReactNode) {
  second = screen;
  renderInKit(
    <ScrollProvider>
      <ScrollReport />
      <View style={{ height: 700 }}>
        <NavigationContainer ref={navigation}>
          <Stack.Navigator screenOptions={{ animation: 'none' }}>
            <Stack.Screen name="first" component={First} />
            <Stack.Screen name="second" component={Second} />
          </Stack.Navigator>
        </NavigationContainer>
      </View>
    </ScrollProvider>,
  );
  await vi.waitFor(() => expect(navigation.isReady()).toBe(true));
  navigation.navigate('second');
  await vi.waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe('second'));
}

let scroller: ReturnType<typeof useScroller>;
function ScrollReport() {
  scroller = useScroller();
  return null;
}

const routeIs = (name: string) => vi.waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe(name));
const button = (name: string) => page.getByRole('button', { name });

test.each([
  ['left', 'leftElementOnly'],
  ['right', 'rightElementOnly'],
] as const)('a single element in the header stays at the %s and goes back', async (side, variant) => {
  await open(() => (
    <ModalLayout headerConfig={{ variant, element: standardClose }} screenBehavior={{ type: 'default' }} />
  ));
  await expect.element(button('close')).toBeVisible();
  const { left, right } = button('close').element().getBoundingClientRect();
  expect(side === 'left' ? left : innerWidth - right).toBe(20);
  await userEvent.click(button('close'));
  await routeIs('first');
});

test('a modal handles the back key only while it is open', async () => {
  await open(() => (
    <ModalLayout headerConfig={{ variant: 'blankHeader' }} screenBehavior={{ type: 'default' }} />
  ));
  await vi.waitFor(() => {
    expect(pressBackKey()).toBe(true);
  });
  await routeIs('first');
  await vi.waitFor(() => expect(pressBackKey()).toBe(false));
});

test('a button in the header can submit the screen’s form', async () => {
  const onSubmit = vi.fn();
  const right = { type: 'custom', component: <AppSubmitButton text="Save" /> } as const;
  await open(() => (
    <AppForm initialValues={{ name: '' }} onSubmit={onSubmit}>
      <ModalLayout
        withFormContext
        headerConfig={{ variant: 'leftAndRightElement', elements: { left: standardArrow, right } }}
        screenBehavior={{ type: 'input' }}
      >
        <AppFormInput name="name" label="Name" />
      </ModalLayout>
    </AppForm>
  ));
  await userEvent.fill(page.getByLabelText('Name'), 'Attic');
  await userEvent.click(button('Save'));
  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledExactlyOnceWith({ name: 'Attic' }));
});

test('a press outside a text field closes the keyboard, one inside doesn’t', async () => {
  await open(() => (
    <ModalLayout
      headerConfig={{ variant: 'blankHeader' }}
      screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
    >
      <Input label="Name" />
      <Text>Beside</Text>
    </ModalLayout>
  ));
  const field = page.getByLabelText('Name');
  await userEvent.click(field);
  await expect.element(field).toHaveFocus();
  await userEvent.click(page.getByText('Beside'));
  await expect.element(field).not.toHaveFocus();
});

describe('scrolling', () => {
  const scrollerOf = (id: string) => {
    let element: Element | null = page.getByTestId(id).element();
    while (element && getComputedStyle(element).overflowY !== 'auto') element = element.parentElement;
    return element!;
  };
  beforeEach(() => scroller?.reset());

  test.each([
    [500, false],
    [900, true],
  ])('content with a height of %i scrolls: %s', async (height, scrolls) => {
    await open(() => (
      <ScreenLayout screenBehavior={{ type: 'scroll', bottomElement: <Text>Below</Text> }}>
        <View testID="content" style={{ height }} />
      </ScreenLayout>
    ));
    await expect.element(page.getByText('Below')).toBeVisible();
    const isTooHigh = ({ scrollHeight, clientHeight }: Element) => scrollHeight > clientHeight;
    await expect.poll(() => isTooHigh(scrollerOf('content'))).toBe(scrolls);
    if (!scrolls) return;

    scrollerOf('content').scrollTop = 50;
    await vi.waitFor(() => expect(scroller).toMatchObject({ offset: 30, visible: true, opacity: 1 }));
    await userEvent.click(button('back'));
    await vi.waitFor(() => expect(scroller).toMatchObject({ offset: 30, visible: false, opacity: 1 }));
  });

  test('a plain column doesn’t scroll, but a list inside it does', async () => {
    await open(() => (
      <ScreenLayout screenBehavior={{ type: 'standart' }}>
        <ScrollView>
          <View testID="list" style={{ height: 900 }} />
        </ScrollView>
      </ScreenLayout>
    ));
    await expect.element(page.getByTestId('list')).toBeInTheDocument();
    await expect.poll(() => scrollerOf('list').clientHeight).toBeLessThan(700);
  });
});
