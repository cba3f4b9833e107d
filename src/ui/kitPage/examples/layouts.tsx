/*
 * Shows whole screens inside frames of a fixed height: a modal, a short list, a very long list and
 * a screen that crashes. `Phone` gives a screen its own small navigator, so the layouts run in a
 * real stack without touching the navigation around them. The crashing screen needs no navigator,
 * only an error boundary.
 */
import { DefaultTheme, NavigationContainer, NavigationIndependentTree } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { View } from 'react-native';
import { Button } from '../../Button';
import { ErrorBoundaryWrapper } from '../../ErrorBoundaryWrapper';
import { Header } from '../../Header';
import { ListItem } from '../../ListItem';
import { preDefinedHeaderCombinations } from '../../layouts/headerConfig';
import { ModalLayout } from '../../layouts/ModalLayout';
import { ScreenLayout } from '../../layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '../../layouts/screenBehavior';
import { ScrollProvider } from '../../scroll/ScrollProvider';
import { Terms } from '../../Terms';

const { standardClose, standardSettings } = preDefinedHeaderCombinations;

const Modal = () => (
  <ModalLayout
    headerConfig={{
      variant: 'leftAndRightElement',
      elements: { left: standardSettings, right: standardClose },
    }}
    screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
  >
    <Header overline="Settings" headline="A modal" />
    <Terms style={{ marginBottom: 24 }} />
    <Button text="Done" />
  </ModalLayout>
);

const Tab = () => <List count={3} />;
const HugeTab = () => <List count={300} />;

/**
 * The index is good enough as a key here, because rows are never moved, added or removed.
 */
const List = ({ count }: { count: number }) => (
  <ScreenLayout screenBehavior={{ type: 'scroll', bottomElement: <Button text="Below the list" /> }}>
    <Header headline={`${count} rows`} />
    {Array.from({ length: count }, (_, index) => (
      <ListItem key={index} label={`Device ${index + 1}`} rightElement="On" onPress={() => {}} divider />
    ))}
  </ScreenLayout>
);

/**
 * Throws while it renders, because error boundaries don't catch errors from event handlers.
 */
const Broken = () => {
  throw new Error('An example of a screen that fails');
};

/**
 * Keeps the other default colours. The cards of the stack are made transparent as well, so that
 * neither layer paints over what is behind the frame.
 */
const transparentTheme = { ...DefaultTheme, colors: { ...DefaultTheme.colors, background: 'transparent' } };

const Stack = createStackNavigator();

/**
 * Without the independent tree, a navigation container inside another one throws an error. It also
 * lets several phones use the same route name. Pass a component that is defined outside of any
 * render: an inline function would be a new component each time, and the screen would lose its
 * state.
 */
const Phone = ({ screen }: { screen: () => React.ReactNode }) => (
  <View style={{ height: 640, marginHorizontal: -20, overflow: 'hidden' }}>
    <NavigationIndependentTree>
      <NavigationContainer theme={transparentTheme}>
        <Stack.Navigator screenOptions={{ cardStyle: { backgroundColor: 'transparent' } }}>
          <Stack.Screen name="example" component={screen} />
        </Stack.Navigator>
      </NavigationContainer>
    </NavigationIndependentTree>
  </View>
);

export const Layouts = () => (
  <ScrollProvider>
    <Phone screen={Modal} />
    <Phone screen={Tab} />
  </ScrollProvider>
);

/** A list as long as in a very large home, for testing how it scrolls. */
export const LongList = () => <Phone screen={HugeTab} />;

/**
 * The tests silence `console.error` for the example with this name, so a new name must be changed
 * there, too.
 */
export const CrashScreen = () => (
  <View style={{ height: 640, marginHorizontal: -20 }}>
    <ErrorBoundaryWrapper>
      <Broken />
    </ErrorBoundaryWrapper>
  </View>
);
