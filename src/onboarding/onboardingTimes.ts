/** How long a set-up waits, in milliseconds. Tests may hurry it. */
export const onboardingTimes = {
  /** Before the phone joins the device's Wi-Fi, and before it connects to the device there. */
  beforeAttempt: 3_000,
  /** The device listens for the networks around it before it answers. */
  deviceAnswer: 10_000,
  /** The same for each question over Bluetooth, which is slower. */
  bluetoothAnswer: 30_000,

  /** Between two looks whether the phone has left the device's Wi-Fi. */
  networkCheck: 1_000,
  networkChange: 30_000,
  /** The same before the run starts over; the steps after it tell what is wrong. */
  wayHome: 10_000,
  /** A phone that has just changed its Wi-Fi reaches nobody yet. */
  networkStart: 5_000,

  /** A device that was left calls again after a moment; between two looks for it. */
  deviceCalls: 1_000,

  /** So long the device may take until it answers at home. */
  deviceWait: 45_000,
  /** Between two looks whether that time is over. */
  deviceCheck: 1_000,

  /** The app's server is closed for so long before the new device may connect. */
  serverPause: 3_000,
};
