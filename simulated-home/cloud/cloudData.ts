/** Everything the cloud keeps. */
export type CloudData = Record<string, never>;

export const emptyCloudData = (): CloudData => ({});
