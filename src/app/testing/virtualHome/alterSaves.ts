import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { cloud } from './virtualUsers';

/**
 * Makes the cloud keep only this many digits of the times at which phones have changed something. For example, it keeps
 * 1767225600000.1 of the time 1767225600000.125.
 */
export function letCloudRoundTimes({ digits }: { digits: number }): void {
  const round = (value: unknown): unknown => {
    if (typeof value === 'number') return Number(value.toPrecision(digits));
    return isRecord(value) ? mapEntries(value, round) : value;
  };
  cloud.rewrite = ({ settings: { configuration } }) => {
    Object.assign(configuration, round(configuration)); // the times are in the configuration
  };
}

/** Makes the cloud store the names of automations in capitals. */
export function letCloudCapitalizeAutomations(): void {
  cloud.rewrite = ({ settings: { automations } }) => {
    for (const automation of automations) automation.name = automation.name?.toUpperCase();
  };
}
