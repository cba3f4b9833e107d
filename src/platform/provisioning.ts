import { phoneEvents } from './phoneLink';

/**
 * How the provisioning of a device over Bluetooth LE gets on: the number by which the phone's
 * provisioning module names each step.
 */
export const provisioningEvents = phoneEvents.provisioning;
