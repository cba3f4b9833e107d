import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { startAppAtHome } from './startAppAtHome';

/** Values of `workingstatus`, which the vacuum reports. */
const ASLEEP = 1;
const STANDBY = 2;
const CLEANING = 3;

const movementNames: Record<number, string> = { [STANDBY]: 'stops', [CLEANING]: 'drives' };

interface Situation {
  /** The app's route to the vacuum. */
  route: 'local' | 'cloud';
  /** Whether the cloud sends the app's commands back to the app. */
  hasEcho?: boolean;
}

const isStop = ({ what, body }: { what: string; body?: unknown }) =>
  what === 'request' && 'cleaning' in (body as object);

/** Starts a home in which the user drives the vacuum with the app. */
export async function startVacuumAtHome() {
  const home = await startTestHome();
  const app = await startAppAtHome(home);
  const vacuum: SimulatedDevice = home.device('Robot vacuum');
  const movements: string[] = [];
  home.cloud.devices.on('state', ({ deviceId }, { workingstatus }) => {
    if (deviceId === vacuum.deviceId && workingstatus !== undefined)
      movements.push(movementNames[Number(workingstatus)] ?? `has the status ${workingstatus}`);
  });

  return {
    /**
     * What the vacuum has done since the beginning of the test: "drives" and "stops". On a slow machine, it may first obey a
     * command that the app has repeated in the previous test.
     */
    movements,
    /** Connects the app to the vacuum, which isn't moving. */
    async connect({ route, hasEcho = false }: Situation): Promise<void> {
      home.cloud.faults.clear();
      vacuum.faults.clear();
      await vacuum.atHome.plugIn();
      await app.untilRoute(vacuum, 'local');
      if (route === 'cloud') await app.cutOffAtHome(vacuum);
      if (hasEcho) home.cloud.faults.add({ what: 'publishState', echo: true });
      vacuum.change({ workingstatus: ASLEEP });
      vacuum.journal.clear();
      movements.length = 0;
    },
    userDrives: () => app.setValue(vacuum, 'direction', 1), // forward
    userStops: () => app.setValue(vacuum, 'cleaning', 'off'),
    delayNextCommand: () => vacuum.faults.add({ what: 'request', times: 1, delay: 300 }),
    /** Lets the vacuum refuse the next command to stop. */
    refuseNextStop(): void {
      vacuum.faults.add({ what: 'request', status: 500 });
      void vacuum.journal.waitFor(isStop).then(() => vacuum.faults.clear());
    },
    async close(): Promise<void> {
      await app.close();
      await home.close();
    },
  };
}

export type VacuumAtHome = Awaited<ReturnType<typeof startVacuumAtHome>>;
