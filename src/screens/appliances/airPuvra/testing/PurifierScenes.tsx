import { Profiler } from 'react';
import { AirPuvraScenarioControl } from '../ScenarioTile';
import { ScenesTab } from '../ScenesTab';
import { useScenarioPlayer } from '../useScenarioPlayer';

interface PurifierScenesProps {
  localDeviceId: string;
  /** Called with the label of a scenario whenever its row is rendered. */
  onRowRender?(label: string): void;
}

/** The scenarios of a purifier, as on its screen. */
export function PurifierScenes({ localDeviceId, onRowRender = () => {} }: PurifierScenesProps) {
  const player = useScenarioPlayer(localDeviceId);
  return (
    <ScenesTab
      row={(scenario) => (
        <Profiler key={scenario.id} id={scenario.label} onRender={onRowRender}>
          <AirPuvraScenarioControl localDeviceId={localDeviceId} scenario={scenario} player={player} />
        </Profiler>
      )}
    />
  );
}
