/** State of the permission for the exact position, without asking the user for it. */
export const getLocationPermission = async (): Promise<PermissionState> =>
  (await navigator.permissions.query({ name: 'geolocation' })).state;
