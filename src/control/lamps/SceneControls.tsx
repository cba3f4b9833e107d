import type { Effect } from '#/devices/effects/effect';
import { ActiveSceneTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';
import { useDeviceStateSelector } from '../useDeviceState';
import { SceneTile } from './SceneTile';

interface SceneProps {
  scene: Effect;
  /** Called to play the effect. */
  handleSceneSelect?(scene: Effect): void;
}

export function SceneControl({ localDeviceId, ...scene }: SceneProps & { localDeviceId: string }) {
  const activeScene = useDeviceStateSelector(localDeviceId, ActiveSceneTraitId);
  return <Tile {...scene} activeScene={activeScene} localDeviceId={localDeviceId} />;
}

export function SceneGroupControl({ deviceGroupId, ...scene }: SceneProps & { deviceGroupId: string }) {
  const [activeScene] = useDeviceGroupStateSelector(deviceGroupId, ActiveSceneTraitId);
  return <Tile {...scene} activeScene={activeScene} deviceGroupId={deviceGroupId} />;
}

interface TileProps extends SceneProps {
  activeScene: unknown;
  localDeviceId?: string;
  deviceGroupId?: string;
}

/** Ids are compared as text, because devices report the running effect as a number or as a string. */
const Tile = ({ scene, activeScene, handleSceneSelect, ...owner }: TileProps) => (
  <SceneTile
    isDeviceDetails
    editable
    scene={scene}
    isActive={activeScene !== undefined && String(activeScene) === String(scene.id)}
    onPress={(pressed) => handleSceneSelect?.(pressed)}
    {...owner}
  />
);
