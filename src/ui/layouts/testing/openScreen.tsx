import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { renderInKit } from '../../kitPage/renderInKit';
import { ScrollProvider } from '../../scroll/ScrollProvider';
import { useScroller } from '../../scroll/scrollContext';

const Stack = createStackNavigator();
const navigation = createNavigationContainerRef<{ 'previous screen': undefined; 'new screen': undefined }>();

let content: ReactNode;
const PreviousScreen = () => null;
const NewScreen = () => content;

/** Returns which screen is open. */
export const getOpenScreen = () => navigation.getCurrentRoute()?.name;

/** Opens a new screen with this content on top of the previous one. Both are 700 points high. */
export async function openScreen(newContent: ReactNode) {
  content = newContent;
  renderInKit(
    <ScrollProvider>
      <ScrollReporter />
      <View style={{ height: 700 }}>
        <NavigationContainer ref={navigation}>
          <Stack.Navigator screenOptions={{ animation: 'none' }}>
            <Stack.Screen name="previous screen" component={PreviousScreen} />
            <Stack.Screen name="new screen" component={NewScreen} />
          </Stack.Navigator>
        </NavigationContainer>
      </View>
    </ScrollProvider>,
  );
  await expect.poll(() => navigation.isReady()).toBe(true);
  navigation.navigate('new screen');
  await expect.poll(getOpenScreen).toBe('new screen');
}

let scroller: ReturnType<typeof useScroller>;
function ScrollReporter() {
  scroller = useScroller();
  return null;
}

/**
 * Returns what the rest of the app is told about a screen that the user scrolls far down. When the screen is closed, only
 * `visible` changes. The offset never exceeds 30.
 */
export function getReportedScrolling(): string {
  const { visible, offset, opacity } = scroller;
  if (offset !== 30 || opacity !== 1) return `offset ${offset}, opacity ${opacity}`;
  return visible ? 'scrolled down' : 'no longer scrolled down';
}

/** Returns the area that scrolls when the user scrolls this element. */
export function scrollAreaOf(testId: string): Element {
  let element: Element | null = page.getByTestId(testId).element();
  while (element && getComputedStyle(element).overflowY !== 'auto') element = element.parentElement;
  return element!;
}

export function canScroll(testId: string): boolean {
  const { scrollHeight, clientHeight } = scrollAreaOf(testId);
  return scrollHeight > clientHeight;
}

/** Scrolls down by this number of points, as soon as the screen can scroll. */
export async function scrollDown(testId: string, points: number): Promise<void> {
  await expect.poll(() => canScroll(testId)).toBe(true);
  scrollAreaOf(testId).scrollTop = points;
}
