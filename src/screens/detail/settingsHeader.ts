import { navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';

const { LIGHT_SETTINGS, VACUUM_SETTINGS, AIR_PUVRA_SETTINGS, ROOM_SETTINGS, GROUP_SETTINGS } =
  DeviceSettingsRoute;

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [LIGHT_SETTINGS]: { entity: DeviceRecord };
    [VACUUM_SETTINGS]: { entity: DeviceRecord };
    [AIR_PUVRA_SETTINGS]: { entity: DeviceRecord };
    [GROUP_SETTINGS]: { entityId: string };
  }
}

const { standardArrow: left, standardSettings } = preDefinedHeaderCombinations;

/** Returns a header with the back arrow and, if the app has the given settings screen, the settings icon. */
const createHeader = (settings: Parameters<typeof hasScreen>[0], pressHandler: () => void): HeaderConfig =>
  hasScreen(settings)
    ? { variant: 'leftAndRightElement', elements: { left, right: { ...standardSettings, pressHandler } } }
    : { variant: 'leftElementOnly', element: left };

/** The settings icon goes back to the room's screen, which links to the settings. */
export const roomControlsHeader: HeaderConfig = {
  variant: 'leftAndRightElement',
  elements: { left, right: standardSettings },
};

export function createDeviceHeader(localDeviceId: string, deviceTypeId: string | undefined): HeaderConfig {
  const route =
    deviceTypeId === DeviceTypes.ZR2
      ? VACUUM_SETTINGS
      : deviceTypeId === DeviceTypes.PQ3
        ? AIR_PUVRA_SETTINGS
        : LIGHT_SETTINGS;
  return createHeader(route, () => {
    const entity = getDeviceById(localDeviceId)(getState());
    if (entity) navigate(route, { entity });
  });
}

export const createRoomHeader = (entityId: string): HeaderConfig =>
  createHeader(ROOM_SETTINGS, () => navigate(ROOM_SETTINGS, { entityId }));

export const createGroupHeader = (entityId: string): HeaderConfig =>
  createHeader(GROUP_SETTINGS, () => navigate(GROUP_SETTINGS, { entityId }));
