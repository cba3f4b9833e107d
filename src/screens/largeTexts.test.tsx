/*
 * Renders parts of the app in a real browser at twice the normal text size, and measures their
 * boxes to check that texts stay whole and buttons stay reachable. The size is set once on the
 * page's root element and isn't reset, so it holds for all tests here. Most checks poll, because
 * layout settles only some time after rendering. The helpers at the end do the measuring.
 */
import { Animated, View } from 'react-native';
import { beforeAll, describe, expect, test } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { Slider } from '#/control/lamps/Slider';
import { SquareTile } from '#/control/lamps/SquareTile';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { AutomationMenu } from '#/schedules/automations/AutomationMenu';
import { BottomSheet } from '#/ui/BottomSheet';
import { Button } from '#/ui/Button';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ListItem } from '#/ui/ListItem';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import { Paragraph } from '#/ui/Paragraph';
import { DurationPickerModal } from '#/ui/pickers/DurationPickerModal';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { AddNewRoomScreen } from './home/rooms/AddNewRoomScreen';
import { MusicSyncCard } from './musicSync/MusicSyncCard';
import { TabTitle } from './TabTitle';

// The app reads the size only once, when it renders its first text.
beforeAll(() => {
  // A percentage on the root element refers to the browser's default size, so a default of 16 px
  // becomes 32 px.
  document.documentElement.style.fontSize = '200%';
});

/**
 * Returns a locator, which looks the button up anew at each use and so stays valid after a render
 * or a change of the screen size.
 */
const button = (name: string) => page.getByRole('button', { name });

describe('with texts of twice the normal size,', () => {
  test('a slider shows its whole percentage inside its bar', async () => {
    // 100 is the value with the most digits, so its text needs the most room.
    renderInKit(<Slider accessibilityLabel="Brightness" value={100} />);

    await expect.poll(() => measureText('100%')).toEqual({ lines: 1, isCut: false });
    expect(boxOf(page.getByText('100%')).height).toBeLessThanOrEqual(boxOf(page.getByRole('slider')).height);
  });

  test('a button grows if its title needs several lines', async () => {
    renderInKit(
      <View style={{ width: 200 }}>
        <Button text="Create an automation" />
      </View>,
    );

    await expect.element(button('Create an automation')).toBeVisible();
    const title = boxOf(page.getByText('Create an automation'));
    // The title wraps within the 200 px. A button of fixed height would end up no higher than its
    // title, so being higher shows that it has grown.
    expect(boxOf(button('Create an automation')).height).toBeGreaterThan(title.height);
  });

  test('a button with a round icon stays round, although buttons with titles get higher', async () => {
    const sizeOfIcon = { width: 46, height: 46 };
    // Without its own minimum size, padding and border, the button can only get its size from the
    // icon.
    const withoutMargins = { minWidth: 0, minHeight: 0, paddingHorizontal: 0, borderWidth: 0 };
    renderInKit(
      <>
        <Button text="Add" containerStyle={withoutMargins}>
          <View style={sizeOfIcon} />
        </Button>
        <Button text="Save" />
      </>,
    );

    // Waiting for the higher button first shows that the large texts are in effect. Otherwise, the
    // check of the round button could pass just because nothing had grown yet.
    await expect.poll(() => boxOf(button('Save')).height).toBe(66); // instead of 48
    expect(boxOf(button('Add'))).toMatchObject(sizeOfIcon);
  });

  test('the longest of several tab titles fits on one line', async () => {
    renderInKit(
      <View style={{ width: 110 }}>
        <TabTitle
          titles={['Automation', 'Timer']}
          index={0}
          position={new Animated.Value(0)}
          tabWidth={110}
          style={{ fontSize: 16 }}
        />
      </View>,
    );

    await expect.poll(() => measureText('Automation')).toEqual({ lines: 1, isCut: false });
  });

  test('a long value does not cut off its label', async () => {
    // The value is much longer than the label, so both compete for the width of the row. Only the
    // label has to stay on one line.
    renderInKit(<ListItem label="Room" rightElement="Wohnzimmer im ersten Stock neben dem Bad" />);

    await expect.poll(() => measureText('Room')).toEqual({ lines: 1, isCut: false });
  });

  test.each(['Warm White', 'Good morning sunshine'])(
    'the name "%s" does not overlap the colours of its tile',
    async (name) => {
      renderInKit(<SquareTile name={name} colors={['#FF0000']} isDark onPress={() => {}} />);
      await expect.element(button(name)).toBeVisible();

      const text = boxOf(page.getByText(name));
      // Relies on the colours being the first child of the tile's button. If the order of the
      // children changes, this measures something else.
      const colors = button(name).element().children[0]!.getBoundingClientRect();
      expect(text.top).toBeGreaterThanOrEqual(colors.bottom);
      // Together with the check above, this keeps the name between the lower edge of the colours
      // and that of the tile.
      expect(text.bottom).toBeLessThanOrEqual(boxOf(button(name)).bottom);
    },
  );

  describe('the button of a sheet stays on the screen, in portrait and in landscape:', () => {
    const close = () => {};
    const longText = (
      <Paragraph text={'The lamp takes this long until it is as bright as it was before. '.repeat(5)} />
    );

    test('in the sheet for a time', async () => {
      renderInKit(<TimerPickerModal showPicker handleBackdropPress={close} label="Time" />);
      await expectOnScreen('Save');
    });

    test('in the sheet for a duration', async () => {
      renderInKit(
        <DurationPickerModal
          isVisible
          headerElement={longText}
          onBackdropPress={close}
          handleSubmit={close}
        />,
      );
      await expectOnScreen('Set time');
    });

    test('in the menu of an automation, even if its row is below the screen', async () => {
      // Far below both screen heights used here, 640 and 360, so the menu can't simply open at its
      // row.
      const positionOfRow = 10_000;
      renderInKit(<AutomationMenu id="late" name="Late" top={positionOfRow} onClose={close} />);
      await expectOnScreen('Remove automation');
    });

    test('in a sheet with a long text', async () => {
      const understood = <Button text="Understood" onPress={close} />;
      renderInKit(
        <BottomSheet isVisible label="Note" onClose={close} buttons={understood}>
          {longText}
        </BottomSheet>,
      );
      await expectOnScreen('Understood');
    });

    // Expects the sheet to be rendered already, and turns the screen while it is open. It checks
    // the lower edge of the button, which is what leaves the screen when the content above gets
    // too high.
    async function expectOnScreen(name: string) {
      await setScreenSize({ width: 360, height: 640 });
      await expect.poll(() => boxOf(button(name)).bottom).toBeLessThanOrEqual(640);

      await setScreenSize({ width: 640, height: 360 });
      await expect.poll(() => boxOf(button(name)).bottom).toBeLessThanOrEqual(360);
    }
  });

  test('the button of an empty list can be reached by scrolling', async () => {
    registerScreens({ [ModalRoute.ADD_AUTOMATION]: true });
    renderInKit(
      <View style={{ height: 200 }}>
        <EmptyListView location={Location.automations} />
      </View>,
    );
    const addButton = page.getByRole('button');
    // Waits only until the button exists, since it may lie below the 200 px until it is scrolled
    // to.
    await expect.element(addButton).toBeInTheDocument();

    addButton.element().scrollIntoView();

    await expect.poll(() => boxOf(addButton).bottom).toBeLessThanOrEqual(200);
  });

  test('a small phone shows several devices of a room at once', async () => {
    await setScreenSize({ width: 360, height: 640 });
    const home = openTestControls();
    for (const name of ['First', 'Second', 'Third']) home.addDevice(name, {});
    home.show(<TestScreens screens={{ [ModalRoute.ADD_ROOM]: <AddNewRoomScreen /> }} />);
    const third = page.getByRole('checkbox', { name: 'Third' });
    await expect.element(third).toBeInTheDocument();

    // Moves the third device as far up as the list can scroll. If the rows were too high, this
    // would push the first device out of view, and the last check would fail.
    third.element().scrollIntoView();

    await expect.element(third).toBeInViewport();
    await expect.element(page.getByRole('checkbox', { name: 'First' })).toBeInViewport();
  });

  test('the message about missing lamps stays inside the music card', async () => {
    // No device is added, so the card has to show its message about missing lamps.
    openTestControls().show(
      <View style={{ width: 320 }}>
        <MusicSyncCard />
      </View>,
    );
    const message = page.getByText(/^You don't have a lamp/);
    await expect.element(message).toBeVisible();

    // MusicSyncCard sets this attribute on its pressable card, which makes it the nearest match
    // above the message.
    const card = message.element().closest('[aria-describedby]')!.getBoundingClientRect();
    expect(boxOf(message).top).toBeGreaterThanOrEqual(card.top);
    expect(boxOf(message).bottom).toBeLessThanOrEqual(card.bottom);
  });
});

/**
 * Measures at the moment of the call, relative to the visible part of the page. To wait for a
 * layout, call it inside the function passed to `expect.poll`, which also retries while the
 * element is missing.
 */
const boxOf = (part: Locator) => part.element().getBoundingClientRect();

/** Returns how many lines a text takes, and whether it is cut off. */
function measureText(text: string) {
  // Exact, so that a short text such as "Room" isn't found inside a longer one.
  const element = page.getByText(text, { exact: true }).element();
  const range = document.createRange();
  range.selectNodeContents(element);
  // The range yields at least one rectangle per line. Pieces on the same line share their top and
  // count once: tops of 10, 10 and 42 make two lines.
  const lines = new Set([...range.getClientRects()].map(({ top }) => top)).size;
  // Detects only text that is too wide for its element, not text that is too high.
  return { lines, isCut: element.scrollWidth > element.clientWidth };
}
