/**
 * Replaces the placeholders "{{cloud}}" and "{{host}}" in files that the cloud serves, so that their links work at any
 * address of the cloud.
 */
export const fillAddress = (text: string, cloudUrl: string): string =>
  text.replaceAll('{{cloud}}', cloudUrl).replaceAll('{{host}}', new URL(cloudUrl).hostname);
