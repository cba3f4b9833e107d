/** Errors that are part of everyday life with devices, or of a library's, and no fault to report. */
export const isIgnoreRequire = ({ message = '' }: { message?: string }): boolean =>
  /not connected or connecting|cannot detect ssid/i.test(message) || message.includes('n is not a function');
