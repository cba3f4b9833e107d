/** How long the app waits for devices and cloud, in milliseconds. Tests may hurry them. */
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
  /** Only the cloud reaches a lamp for so long after somebody has stood between it and the phone. */
  doubt: 900_000,

  /** Between two looks whether the devices at home are still there. */
  linkCheck: 15_000,
  linkEcho: 3_000,
  /** Between two looks how they are, while the cloud can't tell. */
  stateCheck: 3_000,

  /** Between two attempts to find one device at home. */
  discovery: 7_000,
  discoveryProbe: 2_000,
  /** So long a device that announces itself where it was waits for the cloud's word. */
  addressPatience: 300,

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

  /** A device at home answers a ping within this time, or its link is given up. */
  pong: 1_000,
  /** So long a device may think about a question before it is pinged. */
  localAnswer: 2_000,
  /** An order without an answer for so long holds up no other, and a stop goes out once more. */
  lateOrder: 1_000,
  /** By then somebody will have caught a device that could not be stopped. */
  outOfReach: 30_000,
  /** A change that the cloud tells as well has arrived within this time. */
  silence: 1_000,
  /** How long what was sent last may take to leave a socket that nobody needs any more. */
  release: 2_000,
  /** A device that installs an update drops its link by itself. */
  updateDisconnect: 2_000,
  /** To the paths of a device at home. */
  localRequest: 10_000,
  /** A control gives a command up, whichever way it went. */
  command: 10_000,
  /** By then a slow device has taken a routine. Of one that has not, other phones hear, and store it there, too. */
  slowRoutine: 5_000,

  cloudRequest: 11_000,
  /** Until the cloud is asked once more whether it means a login that it has refused to the user. */
  refusedLogin: 3_000,
  /** The same while nobody waits, between several questions. */
  refusedInBackground: 12_000,
  /** Until the cloud is asked again to delete a device. */
  deletionRetry: 10_000,
  /** Changes of one moment go out together. */
  gathering: 50,
  /** Between two uploads of the home while changes go on. */
  uploadRest: 2_000,
  /** Everything that was on its way to the cloud has arrived by then. */
  settling: 15_000,
  login: 10_000,
  alexaLogin: 30_000,
  /** To a device, through the cloud. */
  cloudPing: 4_000,
  relay: 60_000,

  /** A device answers the order to update once it holds the image. */
  localUpdate: 120_000,
  cloudUpdate: 120_000,
  /** From that order until the device can tell its new version to the cloud. */
  cloudInstallation: 60_000,
  /** A device that took an update is away for a while, which says nothing about its link. */
  installation: 120_000,
  /** An image for one of a device's controllers, which the app itself brings there. */
  imageUpload: 300_000,
};
