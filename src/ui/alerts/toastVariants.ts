/** The kinds of toast, as callers put them into a toast's `type`. */
export const CUSTOM_TOAST_VARIANTS = {
  SUCCESS: 'SUCCESS_CUSTOM',
  WARNING: 'WARNING_CUSTOM',
  ERROR: 'ERROR_CUSTOM',
  INFO: 'INFO_CUSTOM',
} as const;

export type ToastVariant = (typeof CUSTOM_TOAST_VARIANTS)[keyof typeof CUSTOM_TOAST_VARIANTS];
