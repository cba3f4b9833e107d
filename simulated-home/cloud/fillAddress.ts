/** Files that the cloud serves begin their addresses with "{{cloud}}", so that they lead back to it wherever it runs. */
export const fillAddress = (text: string, cloudUrl: string): string =>
  text.replaceAll('{{cloud}}', cloudUrl).replaceAll('{{host}}', new URL(cloudUrl).hostname);
