/** How long the app waits for devices and the cloud, in milliseconds. Tests may shorten these times. */
export const connectionTimeouts = {
  /** How long the phone may have no network while it changes its Wi-Fi. */
  wifiChange: 2_000,
  /** The timeout for each step of a handshake: the identification, and the exchange of initialisation vectors. */
  handshakeStep: 10_000,
  /** How often the app broadcasts a call that makes devices connect to it. */
  call: 1_000,
  /** How long to wait before calling devices after the phone has come home. */
  callAfterReturn: 2_000,
  scanAfterReturn: 5_000,
  /** How long a lamp is reached only through the cloud after a possible man-in-the-middle attack. */
  relaySuspicion: 900_000,

  /** How often the app checks whether the devices at home are still there. */
  linkCheck: 15_000,
  linkEcho: 3_000,
  /** How often devices at home are polled for their state while the cloud can't report changes. */
  stateCheck: 3_000,

  /** How often the search for a single device at home is repeated. */
  discovery: 7_000,
  discoveryProbe: 2_000,
  /** How long the cloud may take to confirm a device's last known address before the app uses it anyway. */
  addressConfirmation: 300,

  /** How often the app tries to move devices from the cloud back to a link at home. */
  returnCheck: 15_000,
  returnScan: 2_000,
  returnEcho: 1_000,

  /** How often the search for a device that is being set up is restarted. */
  setUpScan: 3_000,
  /** How long a new device takes to join the network and start its server. */
  serverStart: 9_000,
  serverPing: 1_500,
  serverRetry: 1_000,

  /** How long a device at home may take to answer a ping before its link is closed. */
  pong: 1_000,
  /** How long a device at home may take to answer a message before it is pinged. */
  localAnswer: 2_000,
  /** How long an unanswered command holds up later ones. After that, a command that stops a device is sent again. */
  lateCommand: 1_000,
  /** How long a command that stops a device is retried. By then, the user has probably stopped the device by hand. */
  stopLifetime: 30_000,
  /** If the cloud reports a change, and the device's link at home has been silent for this long, the link is pinged. */
  silence: 1_000,
  /** How long a released socket stays open, so that the last messages can still be sent. */
  release: 2_000,
  /** How long after an update command the app closes the link, which the device would drop anyway. */
  updateDisconnect: 2_000,
  /** The default timeout for requests to the REST interface of a device at home. */
  localRequest: 10_000,
  /** How long a control waits for the answer to a command, whatever the route. */
  command: 10_000,
  /** How long a slow device may take to store a routine. After that, the other phones try to store it, too. */
  slowRoutine: 5_000,

  cloudRequest: 11_000,
  /** How long to wait before a refused login is checked once more, if the user is waiting. */
  refusedLogin: 3_000,
  /** How often a refused login is checked again in the background. */
  refusedInBackground: 12_000,
  /** The first pause before the deletion of a device in the cloud is retried. The pauses grow with each attempt. */
  deletionRetry: 10_000,
  /** How long changes are collected, so that they are uploaded together. */
  gathering: 50,
  /** The pause between two uploads while the home keeps changing. */
  uploadRest: 2_000,
  /** How long it takes until everything that was in flight to the cloud has arrived. */
  settling: 15_000,
  login: 10_000,
  alexaLogin: 30_000,
  /** The timeouts for requests that the cloud passes on to a device: pings, and requests to its REST API (`relay`). */
  cloudPing: 4_000,
  relay: 60_000,

  /** How long a device may take to download an update. It answers the update command only after that. */
  localUpdate: 120_000,
  cloudUpdate: 120_000,
  /** How long to wait after an update through the cloud before the device's new version is read. */
  cloudInstallation: 60_000,
  /** How long a device may be unreachable after it has accepted an update. It isn't pinged during that time. */
  installation: 120_000,
  /** The timeout for uploading firmware to one of a device's microcontrollers. */
  imageUpload: 300_000,
};
