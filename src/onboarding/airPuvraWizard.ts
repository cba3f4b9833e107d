/** The steps after an air purifier has been connected. They ask the user about its filter, room and light. */
export const airPuvraWizard = {
  AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS: {
    // For the first purifier in a home, the app has to load the product's configuration before it can switch the light.
    entry: 'configUpdate',
    on: { NEXT: 'AIR_PUVRA_WIZARD_QR_CODE_SCAN_INFO' },
  },
  AIR_PUVRA_WIZARD_QR_CODE_SCAN_INFO: { on: { NEXT: 'AIR_PUVRA_WIZARD_QR_CODE_SCAN_NOW' } },
  AIR_PUVRA_WIZARD_QR_CODE_SCAN_NOW: {
    on: {
      QR_CODE_SCAN_SUCCEED: 'AIR_PUVRA_WIZARD_FILTER_DETECTED',
      QR_CODE_SCAN_FAILED: 'AIR_PUVRA_WIZARD_FILTER_COULD_NOT_DETECTED',
      SKIP: 'AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE',
    },
  },
  AIR_PUVRA_WIZARD_FILTER_DETECTED: { on: { NEXT: 'AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE' } },
  AIR_PUVRA_WIZARD_FILTER_COULD_NOT_DETECTED: {
    on: { NEXT: 'AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE', BACK: 'AIR_PUVRA_WIZARD_QR_CODE_SCAN_NOW' },
  },
  AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE: { on: { NEXT: 'AIR_PUVRA_WIZARD_SEPERATED_LIGHT_CONTROL' } },
  AIR_PUVRA_WIZARD_SEPERATED_LIGHT_CONTROL: { on: { NEXT: 'FINISHED' } },
} as const;
