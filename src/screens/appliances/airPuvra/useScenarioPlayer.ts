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
import { createDebounce } from '../../lamps/effectStart';

/** How long to wait for another tap before a scenario starts, in milliseconds. Only the scenario tapped last starts. */
const DEBOUNCE_MS = 500;

export interface ScenarioPlayer {
  activeScene: string;
  /** Stops the scenario if the pressed row showed it as running. Otherwise, starts it. */
  handleScenarioSelect(scenario: Effect, isActive: boolean): void;
  stop(scenarioId: number | string): Promise<void>;
}

interface ScenarioCommands {
  activeScene: unknown;
  /** Sends the command that stops a scenario. Resolves with the ids of the purifiers that have confirmed it. */
  sendStop(scenarioId: string): Promise<readonly string[]>;
  play: EffectControl | undefined;
  /** Requests the new state, because purifiers don't report changes automatically over a local connection. */
  requestState(): void;
}

const clearActiveScene = (localDeviceId: string) =>
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state: { active_scene: '' } });

const createStopCommand = (scene: string) => ({ scene, action: 'routine_stop', id: '0' });

/** Returns the functions that start and stop scenarios. Changes are shown only after a purifier has confirmed them. */
function createPlayer({ activeScene, sendStop, play, requestState }: ScenarioCommands) {
  const running = activeScene ? String(activeScene) : '';
  const stopScene = async (scenarioId: string) => {
    const ended = await sendStop(scenarioId);
    ended.forEach(clearActiveScene);
    return ended;
  };
  return {
    activeScene: running,
    async stop(scenarioId: number | string) {
      await stopScene(String(scenarioId));
      requestState();
    },
    /** Starts a scenario, unless another one is running and can't be stopped. */
    async start(scenario: Effect) {
      const isFree = !running || (await stopScene(running)).length > 0;
      const getStoredEnd = () => getEffectById(scenario.id)(getState())?.running_until;
      const previousEnd = getStoredEnd();
      const players = isFree ? await play?.(scenario) : [];
      // Store the scenario's new end, unless the countdown on the screen has already done that (`useScenarioEnd`). This
      // replaces the end from an earlier start, even on another purifier.
      if (players?.length && getStoredEnd() === previousEnd) storeScenarioEnd(scenario);
      requestState();
    },
  };
}

const debounceOnDevice = createDebounce(DEBOUNCE_MS);

export function useScenarioPlayer(localDeviceId: string): ScenarioPlayer {
  const { sendCommand, fetchState } = useCommandState();
  const { start, ...player } = createPlayer({
    activeScene: useDeviceStateSelector(localDeviceId, ActiveSceneTraitId),
    play: useEffectControl(localDeviceId),
    requestState: () => fetchState(localDeviceId),
    sendStop: async (scenarioId) => {
      try {
        await sendCommand(localDeviceId, 'routine', createStopCommand(scenarioId));
        return [localDeviceId];
      } catch {
        return []; // the state that is requested next shows that the scenario is still running
      }
    },
  });
  return {
    ...player,
    handleScenarioSelect(scenario, isActive) {
      debounceOnDevice(() => {
        if (!isActive) void start(scenario);
      });
      if (isActive) void player.stop(scenario.id);
    },
  };
}

const debounceOnGroup = createDebounce(DEBOUNCE_MS);

export function useGroupScenarioPlayer(entityId: string): ScenarioPlayer {
  const { sendGroupCommand, fetchGroupState } = useCommandGroupState(entityId, false);
  const { start, ...player } = createPlayer({
    activeScene: useDeviceGroupStateSelector(entityId, ActiveSceneTraitId)[0],
    play: useGroupEffectControl(entityId),
    requestState: fetchGroupState,
    sendStop: async (scenarioId) => {
      const outcomes = await sendGroupCommand('routine', createStopCommand(scenarioId));
      return outcomes.filter(({ status }) => status === 'success').map(({ deviceId }) => deviceId);
    },
  });
  return {
    ...player,
    handleScenarioSelect: (scenario, isActive) =>
      debounceOnGroup(() => void (isActive ? player.stop(scenario.id) : start(scenario))),
  };
}
