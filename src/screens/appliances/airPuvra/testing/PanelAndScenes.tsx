import { Profiler } from 'react';
import { useSelector } from 'react-redux';
import { getDeviceById } from '#/devices/devicesSlice';
import { AirPuvraProvider } from '../../airPuvraContext';
import { AirPuvraPowerPanel } from '../PowerPanel';
import { PurifierScenes } from './PurifierScenes';

interface PanelAndScenesProps {
  localDeviceId: string;
  /** Called with the name of each part that is rendered: "power panel", or the label of a scenario. */
  onRender(part: string): void;
}

/** The power panel of a purifier, and below it the purifier's scenarios. */
export function PanelAndScenes({ localDeviceId, onRender }: PanelAndScenesProps) {
  const purifier = useSelector(getDeviceById(localDeviceId))!;
  return (
    <>
      <Profiler id="power panel" onRender={onRender}>
        <AirPuvraProvider entity={purifier}>
          <AirPuvraPowerPanel />
        </AirPuvraProvider>
      </Profiler>
      <PurifierScenes localDeviceId={localDeviceId} onRowRender={onRender} />
    </>
  );
}
