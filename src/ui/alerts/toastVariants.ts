/** The variants of toasts, which callers pass as `type`. */
export const CUSTOM_TOAST_VARIANTS = {
  SUCCESS: 'SUCCESS_CUSTOM',
  WARNING: 'WARNING_CUSTOM',
  ERROR: 'ERROR_CUSTOM',
  INFO: 'INFO_CUSTOM',
} as const;

export type ToastVariant = (typeof CUSTOM_TOAST_VARIANTS)[keyof typeof CUSTOM_TOAST_VARIANTS];
