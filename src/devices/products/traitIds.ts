import { ProductIds } from '#/core/productIds';

export const StatusTraitId = '@core/traits/status';
export const BrightnessTraitId = '@core/traits/brightness';
export const ColorTraitId = '@core/traits/color';
export const ColorTemperatureTraitId = '@core/traits/color-temperature';
export const ColorModeTraitId = '@core/traits/color-mode';
export const CleaningTraitId = '@core/traits/cleaning';
/** Switches the light of an air purifier. The purifier's `status` is that of its fan. */
export const PurifierLightTraitId = '@core/traits/les';

export const getLightPowerTraitId = (productId: string | undefined): string =>
  productId?.startsWith(ProductIds.AIR_PUVRA) ? PurifierLightTraitId : StatusTraitId;

export const FADE_TRAIT_ID = '@core/traits/fade';
export const EXTERNAL_TRAIT_ID = '@core/traits/external';

/** Product configurations spell this id with a hyphen, so `getMessageKey` can't look it up and uses a fixed key. */
export const LENGTH_DETECTION_TRAIT_ID = '@core/traits/length_detection';

/** The command and the scene that a device is running. Product configurations don't list these traits. */
export const ActiveCommandTraitId = '@core/traits/activeCommand';
export const ActiveSceneTraitId = '@core/traits/activeScene';
