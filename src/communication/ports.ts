/** The UDP port for broadcasts, by which devices and the app find each other. */
export const UDP_LISTEN_PORT = 2222;
/** The port on which the app accepts connections from devices. */
export const TCP_LISTEN_PORT = 3333;
/** The port on which a new device accepts the setup connection, in its own Wi-Fi. */
export const TCPS_LISTEN_PORT = 2223;
