// `pageStyles` is imported here, so that the styles load in parallel with the app's code. Otherwise, the code would
// wait for them.

import { keepDeepLink } from '#/platform/deepLink';
import { fetchFonts } from '#/platform/pageStyles';
import { openPhoneFrame } from '#/platform/phoneFrame';
import { startPhoneLink } from '#/platform/startPhoneLink';

// On a large screen, the app runs in an iframe with a page of its own, and must not start here as well.
if (!openPhoneFrame()) {
  keepDeepLink();
  // The fonts and the connection to the phone load in parallel with the app's code.
  fetchFonts();
  startPhoneLink();
  import('./start');
}
