import {
  onboardingDeviceRestServerTracker,
  RestServerConnectionState,
} from '#/communication/setUp/onboardingDeviceRestServerTracker';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { getMqttEndpoint, getMqttEndpointPort } from '#/core/environment';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { connectionActions } from '#/devices/connectionsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { ErrorCodes } from '#/devices/errorCodes';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { getDeviceTimeZone } from '#/devices/timeZones/getDeviceTimeZone';
import { i18n } from '#/i18n/i18n';
import { getBuildSetting } from '#/platform/buildSettings';
import { type BluetoothDevice, espIdf } from '#/platform/espIdf';
import { CUSTOM_TOAST_VARIANTS, type ToastVariant } from '#/ui/alerts/toastVariants';
import { createPatience } from '../createPatience';
import {
  addressAnswerSchema,
  type DeviceIdent,
  identAnswerSchema,
  networkListSchema,
  type SeenNetwork,
} from '../deviceAnswers';
import { findDeviceNetwork } from '../deviceWifi';
import type { OnboardingContext, OnboardingServices } from '../onboardingContext';
import { onboardingTimes } from '../onboardingTimes';
import type { Step } from './Step';

/** Devices talk only to an app that knows it. */
const PROOF_OF_POSSESSION = getBuildSetting('PROOF_OF_POSSESSION') ?? '';

const TAG = 'ONBOARDING';

/**
 * The first new device that answers, if any. One that was turned down only when no other waits, not even
 * one that has no Bluetooth. Fails when the phone may not or cannot search.
 */
export const bleScan: Step<BluetoothDevice | undefined> = async ({ turnedDown }) => {
  await espIdf.create();
  const found = await espIdf.scanBleDevices(SSID_PREFIX);
  const other = found.find(({ name }) => !turnedDown.includes(name));
  if (other || found.length === 0) return other;
  const network = await findDeviceNetwork('', turnedDown);
  return network && !turnedDown.includes(network) ? undefined : found[0];
};

const tell = ({ showToast }: OnboardingServices, type: ToastVariant, textKey: string): void =>
  showToast({ type, text1: i18n.t(textKey), text2: '' });

export const connectBleDevice: Step = async (context) => {
  dispatch(connectionActions.setOnboardingMode('running'));
  try {
    await espIdf.connectToBLEDevice(context.bleUuid);
    tell(context, CUSTOM_TOAST_VARIANTS.SUCCESS, 'onboarding:bluetooth_connected');
  } catch (error) {
    tell(context, CUSTOM_TOAST_VARIANTS.ERROR, 'onboarding:bluetooth_connect_error');
    throw error;
  }
};

export const setAndGetProofOfPossession: Step = async (context) => {
  try {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    await espIdf.getProofOfPossession();
  } catch (error) {
    tell(context, CUSTOM_TOAST_VARIANTS.ERROR, 'onboarding:bluetooth_pop_error');
    throw error;
  }
};

/** A device that connects and then says nothing must not hold up the set-up of every other one. */
const inTime = <Answer>(answer: Promise<Answer>): Promise<Answer> => Promise.race([answer, giveUp()]);

async function giveUp(): Promise<never> {
  const isOver = createPatience(onboardingTimes.bluetoothAnswer);
  while (!isOver()) await sleep(onboardingTimes.deviceCheck);
  throw new Error(ErrorCodes.DEVICE_TIMEOUT);
}

/** Absent when the device says nothing about itself. */
export const getDeviceIdent: Step<DeviceIdent | undefined> = async () =>
  identAnswerSchema.parse(JSON.parse(await inTime(espIdf.sendCustomData('pmr-id', 'identify')))).ident;

export const scanNetworks: Step<SeenNetwork[]> = async () =>
  networkListSchema.parse(await inTime(espIdf.scanNetworks()));

/** Hands the device its keys. The home network follows on a way of its own. */
export const provisionCustomData: Step = async ({ accessToken, aesKey }) => {
  const data = {
    backend_host: await getMqttEndpoint(),
    backend_port: await getMqttEndpointPort(),
    access_token: accessToken,
    aes_key: aesKey,
    timezone: getDeviceTimeZone(),
  };
  await inTime(espIdf.sendCustomData('pmr-data', JSON.stringify(data)));
};

/** Sends the device to the home network, and does not wait until it is there. */
export const provisionCredentials: Step = async (context) => {
  onboardingProvisioner.subscribeProvisioningEvent();
  onboardingProvisioner.setProvisioningSuccessCallback(() => void connectAtHome(context));
  espIdf
    .provisionNetwork(context.ssid, context.password)
    .catch((error) => logger.error(TAG, 'provisionNetwork', describeFailure(error)));
};

/** The device is in the home network: it tells where, as soon as its server runs it is connected. */
async function connectAtHome(context: OnboardingContext): Promise<void> {
  const { device, accessToken, addNewRestClient, runRestConnectionDiscoveryInterval } = context;
  const { skipHealthCheck, startHealthCheck, getServerState } = onboardingDeviceRestServerTracker;
  try {
    const { ip } = addressAnswerSchema.parse(JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip')));
    if (!ip) return skipHealthCheck();
    logger.log(TAG, 'IP IN RESPONSE(pmr-ip)==>', ip);
    await startHealthCheck(accessToken, ip);
    const record = getDeviceById(device.unit_id)(getState());
    // Another run may have given the device new keys meanwhile.
    if (record?.accessToken !== accessToken) return;
    // Nobody has heard of it yet: it may be slow, or without power again.
    if (getServerState() !== RestServerConnectionState.CONNECTED)
      return runRestConnectionDiscoveryInterval(device.unit_id, 'onboarding');
    logger.log(TAG, 'new client generating....', ip);
    await addNewRestClient(record, ip, { skipIfAlreadyConnected: true });
  } catch (error) {
    logger.error(TAG, 'Error in provisioning success callback:', describeFailure(error));
    skipHealthCheck();
  }
}
