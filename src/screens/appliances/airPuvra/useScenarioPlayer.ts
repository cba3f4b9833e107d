import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { useCommandState } from '#/control/deviceStateContext';
import { useCommandGroupState } from '#/control/groups/useCommandGroupState';
import { useDeviceGroupStateSelector } from '#/control/groups/useDeviceGroupStateSelector';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { ActiveSceneTraitId } from '#/devices/products/traitIds';
import { storeScenarioEnd } from '#/effects/playing/storeScenarioEnd';
import {
  type EffectControl,
  useEffectControl,
  useGroupEffectControl,
} from '#/effects/playing/useEffectControl';
import { createSoon } from '../../lamps/effectStart';

/** Milliseconds for second thoughts: of several scenarios tapped in a row only the last one starts. */
const DELAY = 500;

export interface ScenarioPlayer {
  activeScene: string;
  /** Ends the scenario where the pressed row showed it running, else starts it. */
  handleScenarioSelect(scenario: Effect, isActive: boolean): void;
  stop(scenarioId: number | string): Promise<void>;
}

interface Routes {
  activeScene: unknown;
  /** Answers the purifiers that agreed. */
  end(scenarioId: string): Promise<readonly string[]>;
  play: EffectControl | undefined;
  /** A purifier at home reports nothing by itself. */
  askForState(): void;
}

const noteEnd = (localDeviceId: string) =>
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state: { active_scene: '' } });

const stopOrder = (scene: string) => ({ scene, action: 'routine_stop', id: '0' });

/** The app shows only what a purifier has agreed to. */
function createPlayer({ activeScene, end, play, askForState }: Routes) {
  const running = activeScene ? String(activeScene) : '';
  const stopScene = async (scenarioId: string) => {
    const ended = await end(scenarioId);
    ended.forEach(noteEnd);
    return ended;
  };
  return {
    activeScene: running,
    async stop(scenarioId: number | string) {
      await stopScene(String(scenarioId));
      askForState();
    },
    /** Over another scene that goes on, nothing starts. */
    async start(scenario: Effect) {
      const isFree = !running || (await stopScene(running)).length > 0;
      const readEnd = () => getEffectById(scenario.id)(getState())?.running_until;
      const formerEnd = readEnd();
      const players = isFree ? await play?.(scenario) : [];
      // All purifiers share the end of a scenario, and their last start sets it. Its countdown may have begun
      // before all of them have answered.
      if (players?.length && readEnd() === formerEnd) storeScenarioEnd(scenario, true);
      askForState();
    },
  };
}

const soonOnOne = createSoon(DELAY);

/** Plays scenarios on one purifier. */
export function useScenarioPlayer(localDeviceId: string): ScenarioPlayer {
  const { sendCommand, fetchState } = useCommandState();
  const { start, ...player } = createPlayer({
    activeScene: useDeviceStateSelector(localDeviceId, ActiveSceneTraitId),
    play: useEffectControl(localDeviceId),
    askForState: () => fetchState(localDeviceId),
    end: async (scenarioId) => {
      try {
        await sendCommand(localDeviceId, 'routine', stopOrder(scenarioId));
        return [localDeviceId];
      } catch {
        return []; // its state, asked for next, shows that the scenario goes on
      }
    },
  });
  return {
    ...player,
    handleScenarioSelect(scenario, isActive) {
      soonOnOne(() => {
        if (!isActive) void start(scenario);
      });
      if (isActive) void player.stop(scenario.id);
    },
  };
}

const soonOnGroup = createSoon(DELAY);

/** Plays scenarios on all purifiers of a group. */
export function useGroupScenarioPlayer(entityId: string): ScenarioPlayer {
  const { sendGroupCommand, fetchGroupState } = useCommandGroupState(entityId, false);
  const { start, ...player } = createPlayer({
    activeScene: useDeviceGroupStateSelector(entityId, ActiveSceneTraitId)[0],
    play: useGroupEffectControl(entityId),
    askForState: fetchGroupState,
    end: async (scenarioId) => {
      const outcomes = await sendGroupCommand('routine', stopOrder(scenarioId));
      return outcomes.filter(({ status }) => status === 'success').map(({ deviceId }) => deviceId);
    },
  });
  return {
    ...player,
    handleScenarioSelect: (scenario, isActive) =>
      soonOnGroup(() => void (isActive ? player.stop(scenario.id) : start(scenario))),
  };
}
