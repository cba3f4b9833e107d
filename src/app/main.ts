// Here, so that the browser fetches them beside the app's code and not before it.
import { fetchFonts } from '#/platform/pageStyles';
import { openPhoneFrame } from '#/platform/phoneFrame';
import { keepStartLink } from '#/platform/startLink';
import { startPhoneLink } from '#/platform/startPhoneLink';

// On a large screen the app starts in a frame of its own, and must not start here as well.
if (!openPhoneFrame()) {
  keepStartLink();
  // Fonts and phone are there by the time that the app's code is.
  fetchFonts();
  startPhoneLink();
  import('./start');
}
