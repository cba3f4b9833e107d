/** The waiting times of a setup, in milliseconds. Tests may shorten them. */
export const onboardingTimeouts = {
  /** The pause before the phone joins the device's Wi-Fi, and before it connects to the device there. */
  beforeAttempt: 3_000,
  /** How long the device may take to answer. It scans for networks first. */
  deviceAnswer: 10_000,
  /** How long the device may take to answer over Bluetooth, which is slower. */
  bluetoothAnswer: 30_000,

  /** The pause between two checks whether the phone has left the device's Wi-Fi. */
  networkCheck: 1_000,
  /** How long the phone may take to return to its own network. */
  networkChange: 30_000,
  /**
   * How long a retry waits for the phone to leave the device's Wi-Fi. If the phone hasn't left by then, later steps
   * report what is wrong.
   */
  networkReturn: 10_000,
  /** The pause after the phone has changed its Wi-Fi, because it can't reach anything at first. */
  networkStart: 5_000,

  /**
   * The pause between two searches for a device that has just been disconnected, because it takes a moment to reappear.
   */
  searchPause: 1_000,

  /** How long the device may take to answer in the home network. */
  deviceWait: 45_000,
  /** The pause between two checks whether `deviceWait` is over. */
  deviceCheck: 1_000,

  /** How long the app's server stays closed before the new device may connect. */
  serverPause: 3_000,
};
