/** Devices tell here that they are there, and hear the app say so. */
export const UDP_LISTEN_PORT = 2222;
/** Devices connect to the app here. */
export const TCP_LISTEN_PORT = 3333;
/** New devices answer here, in their own Wi-Fi. */
export const TCPS_LISTEN_PORT = 2223;
