import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { HomeWithStranger } from './testing/HomeWithStranger';

/*
 * The app controls a lamp through the cloud until it has found the lamp at home. It searches at the address that the
 * cloud reports. If the cloud reports none, it looks up the lamp's host name.
 */

let home: HomeWithStranger;

beforeEach(async () => {
  home = new HomeWithStranger();
  await home.startApp();
});
afterEach(() => home.stop());

/** The app tries to find the lamp every seven seconds. */
const untilNextAttempt = () => vi.advanceTimersByTimeAsync(7_000);

describe('the search for a lamp', () => {
  it('finds it by its host name after seven seconds if the cloud does not report its address', async () => {
    home.cloudRefusesToReportAddress();
    home.searchFor(home.lamp);

    await vi.advanceTimersByTimeAsync(6_999);
    expect(home.receiverOfCommands()).toBe('the cloud');

    await vi.advanceTimersByTimeAsync(1);
    expect(home.receiverOfCommands()).toBe('the lamp');
  });

  it('finds it by the address from the cloud, even if a stranger has taken its host name', async () => {
    home.cloudReportsAddressOf(home.lamp);
    home.hostNameLeadsTo(home.stranger);

    home.searchFor(home.lamp);
    await untilNextAttempt();

    expect(home.receiverOfCommands()).toBe('the lamp');
    expect(home.requestsToStranger()).toBe(0);
  });
});

// The app requests the id of each device that it finds. A stranger's device has another id than the lamp.
describe('the search goes on after it has found a stranger', () => {
  it('at the address from the cloud', async () => {
    home.cloudReportsAddressOf(home.stranger);
    home.searchFor(home.lamp);
    await untilNextAttempt();
    expect(home.requestsToStranger()).toBe(1); // for its id
    expect(home.receiverOfCommands()).toBe('the cloud');

    home.cloudReportsAddressOf(home.lamp);
    await untilNextAttempt();
    expect(home.receiverOfCommands()).toBe('the lamp');
  });

  it('by the lamp’s host name', async () => {
    home.cloudRefusesToReportAddress();
    home.hostNameLeadsTo(home.stranger);
    home.searchFor(home.lamp);
    await untilNextAttempt();
    expect(home.requestsToStranger()).toBe(1); // for its id
    expect(home.receiverOfCommands()).toBe('the cloud');

    home.hostNameLeadsTo(home.lamp);
    await untilNextAttempt();
    expect(home.receiverOfCommands()).toBe('the lamp');
  });
});
