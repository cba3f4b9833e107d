import { describe, expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

describe('the list of devices', () => {
  it('shows what has changed while the app was closed', async ({ home, phone }) => {
    await phone.page.goto('about:blank');
    home.device('Kitchen lamp').change({ status: 'on', brightness: { percentage: 31 } });
    home.device('Sofa lamp').change({ status: 'on', brightness: { percentage: 32 } });
    home.device('Air purifier').change({ status: 'on' });
    home.device('Robot vacuum').change({ battery: 100 });

    await phone.page.goto(phone.url);

    await phone.expectSwitch('Kitchen lamp', 'on');
    await phone.slider('Kitchen lamp').getByText('31%').waitFor();
    await phone.expectSwitch('Sofa lamp', 'on');
    await phone.slider('Sofa lamp').getByText('32%').waitFor();
    await phone.expectSwitch('Air purifier', 'on');
    await phone.expectText('Good air quality'); // which the purifier reports while it is on
    await phone.expectText('100 %'); // the battery of the vacuum
  });

  it('shows the new state of a switch within a frame', async ({ home, phone }) => {
    const lamp = home.device('Bedside lamp');
    lamp.change({ status: 'off' });
    await phone.expectSwitch('Bedside lamp', 'off');

    const frames = await pressAndCountFrames(phone, 'Bedside lamp');

    expect(frames).toBeLessThanOrEqual(1);
    await expect.poll(() => lamp.state.status).toBe('on');
  });

  it('shows changes that were made elsewhere', async ({ home, openPhone }) => {
    const lamp = home.device('Bedside lamp');
    lamp.change({ brightness: { percentage: 30 } });
    const phone = await openPhone();
    // The app asks the lamp for its state at the start. If the answer came later, it would hide the first change below.
    await phone.slider('Bedside lamp').getByText('30%').waitFor();

    lamp.change({ status: 'on', brightness: { percentage: 80 } });
    await phone.expectSwitch('Bedside lamp', 'on');

    lamp.change({ status: 'off', brightness: { percentage: 12 } });

    await phone.expectSwitch('Bedside lamp', 'off');
    await expect.poll(() => phone.slider('Bedside lamp').getAttribute('aria-valuenow')).toBe('12');
  });

  it('asks devices for their state when it is pulled down', async ({ home, phone }) => {
    const lamp = home.device('Kitchen lamp');
    await phone.expectSwitch('Kitchen lamp', 'off');
    // The app also asks when it connects to the lamp. That request must not be the one that finds the lamp on.
    await lamp.journal.waitFor(({ via, what }) => via === 'tcp' && what === 'request');
    switchOnWithoutReport(lamp);

    const { x, y } = (await phone.text('Kitchen lamp').boundingBox())!;
    await phone.swipe({ x, y }, { x, y: y + 200 });

    await phone.expectSwitch('Kitchen lamp', 'on');
  });

  it('still scrolls on a touch screen after a form has covered it', async ({ openPhone }) => {
    const phone = await openPhone({ page: { hasTouch: true } });
    await openAndCloseForm(phone);
    const topOfFirstLamp = async () => (await phone.text('Kitchen lamp').boundingBox())!.y;
    const topAtStart = await topOfFirstLamp();

    const swipeUp = () => phone.swipe({ x: 100, y: 500 }, { x: 100, y: 300 });

    // The browser may miss the first swipe, because it has not drawn the home again yet.
    await expect.poll(() => swipeUp().then(topOfFirstLamp)).toBeLessThan(topAtStart - 50);
  });
});

/** From now on, the lamp answers that it is on. Phones don't notice this until they ask. */
function switchOnWithoutReport({ faults, state }: SimulatedDevice) {
  faults.add({ what: 'request', body: { type: 'status', ...state, status: 'on' } });
}

/** Covers the home with the form for a new room, and closes the form again. */
async function openAndCloseForm(phone: OpenPhone) {
  await phone.button('Add').tap();
  await phone.button('Create room').tap();
  await phone.tab('Settings').waitFor({ state: 'hidden' }); // covered by the form
  await phone.button('close').tap();
  await phone.text('New room').waitFor({ state: 'detached' }); // the form is closed
}

/** Presses a switch. Returns after how many frames it shows its new state. */
function pressAndCountFrames(phone: OpenPhone, name: string): Promise<number> {
  return phone.switch(name).evaluate(async (button: HTMLElement) => {
    const before = button.ariaChecked;
    button.click();
    let frames = 0;
    for (; button.ariaChecked === before && frames < 60; frames++) await new Promise(requestAnimationFrame);
    return frames;
  });
}
