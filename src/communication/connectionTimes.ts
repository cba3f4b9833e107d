/** How long the managers wait, in milliseconds. Tests may hurry them. */
export const connectionTimes = {
  /** A phone that changes its Wi-Fi is without a network for a moment. */
  wifiChange: 2_000,
  /** So long a device may take to name itself, and as long again to draw its half of the first vectors. */
  handshakeStep: 10_000,
  /** Between two calls for devices that may have lost the app. */
  call: 1_000,
  /** After coming home, until the devices are called. */
  callAfterReturn: 2_000,
  scanAfterReturn: 5_000,

  /** Between two looks whether the devices at home are still there. */
  linkCheck: 15_000,
  linkEcho: 3_000,

  /** Between two attempts to find one device at home. */
  discovery: 7_000,
  discoveryProbe: 2_000,

  /** Between two looks whether devices can come back from the cloud. */
  returnCheck: 15_000,
  returnScan: 2_000,
  returnEcho: 1_000,

  /** Between two fresh searches for a device that is being set up. */
  setUpScan: 3_000,
  /** A new device joins the network and starts its server. */
  serverStart: 9_000,
  serverPing: 1_500,
  serverRetry: 1_000,
};
