import { Animated, View } from 'react-native';
import { beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Slider } from '#/control/lamps/Slider';
import { SquareTile } from '#/control/lamps/SquareTile';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { AutomationMenu } from '#/schedules/automations/AutomationMenu';
import { BottomSheet } from '#/ui/BottomSheet';
import { Button } from '#/ui/Button';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ListItem } from '#/ui/ListItem';
import { Paragraph } from '#/ui/Paragraph';
import { DurationPickerModal } from '#/ui/pickers/DurationPickerModal';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import { AddNewRoomScreen } from './home/rooms/AddNewRoomScreen';
import { MusicSyncCard } from './musicSync/MusicSyncCard';
import { TabTitle } from './TabTitle';

vi.mock('#/communication/cloud/socket/socket');

// The app reads the font size only once, when it renders its first text.
beforeAll(() => {
  document.documentElement.style.fontSize = '200%';
});

const boxOf = (text: string) => page.getByText(text, { exact: true }).element().getBoundingClientRect();

/** Returns how many lines a text takes, and whether it is cut off. */
function measureText(text: string) {
  const element = page.getByText(text, { exact: true }).element();
  const range = document.createRange();
  range.selectNodeContents(element);
  const lines = new Set([...range.getClientRects()].map(({ top }) => top)).size;
  return { lines, isCut: element.scrollWidth > element.clientWidth };
}
const fitsOneLine = { lines: 1, isCut: false };

test('a slider shows its whole percentage inside its bar', async () => {
  renderInKit(<Slider accessibilityLabel="Brightness" value={100} />);
  await expect.poll(() => measureText('100%')).toEqual(fitsOneLine);
  const bar = page.getByRole('slider').element().getBoundingClientRect();
  expect(boxOf('100%').height).toBeLessThanOrEqual(bar.height);
});

test('a round button stays round, and a button with a long title grows', async () => {
  renderInKit(
    <View style={{ width: 200 }}>
      <Button text="Add" containerStyle={{ minWidth: 0, minHeight: 0, paddingHorizontal: 0, borderWidth: 0 }}>
        <View style={{ width: 46, height: 46 }} />
      </Button>
      <Button text="Create an automation" />
    </View>,
  );
  const sizeOf = (name: string) => page.getByRole('button', { name }).element().getBoundingClientRect();
  await expect.element(page.getByRole('button', { name: 'automation' })).toBeVisible();
  expect(sizeOf('automation').height).toBeGreaterThan(boxOf('Create an automation').height);
  expect(sizeOf('Add')).toMatchObject({ width: 46, height: 46 });
});

test('the longest of several tab titles fits on one line', async () => {
  const titles = ['Automation', 'Timer'];
  const position = new Animated.Value(0);
  renderInKit(
    <View style={{ width: 110 }}>
      <TabTitle {...{ titles, position }} index={0} tabWidth={110} style={{ fontSize: 16 }} />
    </View>,
  );
  await expect.poll(() => measureText('Automation')).toEqual(fitsOneLine);
});

test('a long value does not cut off its label', async () => {
  renderInKit(<ListItem label="Room" rightElement="Wohnzimmer im ersten Stock neben dem Bad" />);
  await expect.poll(() => measureText('Room')).toEqual(fitsOneLine);
});

test.each(['Warm White', 'Good morning sunshine'])(
  'the name "%s" does not overlap the colours of its tile',
  async (name) => {
    renderInKit(<SquareTile name={name} colors={['#FF0000']} isDark onPress={() => {}} />);
    const tile = page.getByRole('button', { name });
    await expect.element(tile).toBeVisible();
    const colors = tile.element().children[0]!.getBoundingClientRect();
    expect(boxOf(name).top).toBeGreaterThanOrEqual(colors.bottom);
    expect(boxOf(name).bottom).toBeLessThanOrEqual(tile.element().getBoundingClientRect().bottom);
  },
);

const close = () => {};
const longText = (
  <Paragraph text={'The lamp takes this long until it is as bright as it was before. '.repeat(5)} />
);

test.each([
  ['Save', <TimerPickerModal key="time" showPicker handleBackdropPress={close} label="Time" />],
  [
    'Set time',
    <DurationPickerModal
      key="duration"
      isVisible
      headerElement={longText}
      onBackdropPress={close}
      handleSubmit={close}
    />,
  ],
  ['Remove automation', <AutomationMenu key="menu" id="late" name="Late" top={10_000} onClose={close} />],
  [
    'Understood',
    <BottomSheet
      key="note"
      isVisible
      label="Note"
      onClose={close}
      buttons={<Button text="Understood" onPress={close} />}
    >
      {longText}
    </BottomSheet>,
  ],
])('the button "%s" stays on the screen, in portrait and landscape', async (name, sheet) => {
  const { innerWidth, innerHeight } = window;
  renderInKit(sheet);
  for (const [width, height] of [
    [360, 640],
    [640, 360],
  ] as const) {
    await page.viewport(width, height);
    await expect
      .poll(() => page.getByRole('button', { name }).element().getBoundingClientRect().bottom)
      .toBeLessThanOrEqual(height);
  }
  await page.viewport(innerWidth, innerHeight);
});

test('the button of an empty list can be reached by scrolling', async () => {
  registerScreens({ [ModalRoute.ADD_AUTOMATION]: true });
  renderInKit(
    <View style={{ height: 200 }}>
      <EmptyListView location={Location.automations} />
    </View>,
  );
  const button = page.getByRole('button');
  await expect.element(button).toBeInTheDocument();
  button.element().scrollIntoView();
  await expect.poll(() => button.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(200);
});

test('a small phone shows several devices of a room at once', async () => {
  const { innerWidth, innerHeight } = window;
  await page.viewport(360, 640);
  const home = openTestControls();
  for (const name of ['First', 'Second', 'Third'])
    home.addDevice(name, {}, { name, onboardingComplete: true });
  home.show(<TestScreens screens={{ [ModalRoute.ADD_ROOM]: AddNewRoomScreen }} />);
  const third = page.getByRole('checkbox', { name: 'Third' });
  await expect.element(third).toBeInTheDocument();
  third.element().scrollIntoView();
  await expect.element(third).toBeInViewport();
  await expect.element(page.getByRole('checkbox', { name: 'First' })).toBeInViewport();
  await page.viewport(innerWidth, innerHeight);
});

test('the message about missing lamps stays inside the music card', async () => {
  openTestControls().show(
    <View style={{ width: 320 }}>
      <MusicSyncCard />
    </View>,
  );
  const message = page.getByText(/^You don't have a lamp/);
  await expect.element(message).toBeVisible();
  const { top, bottom } = message.element().getBoundingClientRect();
  const card = message.element().closest('[aria-describedby]')!.getBoundingClientRect();
  expect(top).toBeGreaterThanOrEqual(card.top);
  expect(bottom).toBeLessThanOrEqual(card.bottom);
});
