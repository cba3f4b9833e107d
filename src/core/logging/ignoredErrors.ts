/** Whether an error is not worth a report, because it is normal with devices or comes from a library. */
export const isIgnoreRequire = ({ message = '' }: { message?: string }): boolean =>
  /not connected or connecting|cannot detect ssid/i.test(message) || message.includes('n is not a function');
