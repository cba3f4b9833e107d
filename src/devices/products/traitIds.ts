import { ProductIds } from '#/core/productIds';

/** Traits of product configurations that controls on several screens name. */
export const StatusTraitId = '@core/traits/status';
export const BrightnessTraitId = '@core/traits/brightness';
export const ColorTraitId = '@core/traits/color';
export const ColorTemperatureTraitId = '@core/traits/color-temperature';
export const ColorModeTraitId = '@core/traits/color-mode';
export const CleaningTraitId = '@core/traits/cleaning';
/** Power of an air purifier's own light; its status belongs to the fan. */
export const PurifierLightTraitId = '@core/traits/les';

/** The trait that switches a product's light. */
export const getLightPowerTraitId = (productId: string | undefined): string =>
  productId?.startsWith(ProductIds.AIR_PUVRA) ? PurifierLightTraitId : StatusTraitId;

export const FADE_TRAIT_ID = '@core/traits/fade';
export const EXTERNAL_TRAIT_ID = '@core/traits/external';

/** Written with "_" here, though the configurations list it with "-". */
export const LENGTH_DETECTION_TRAIT_ID = '@core/traits/length_detection';

/** State that no configuration lists: the command and the scene that a device is running. */
export const ActiveCommandTraitId = '@core/traits/activeCommand';
export const ActiveSceneTraitId = '@core/traits/activeScene';
