import { openPhoneFrame } from '#/platform/phoneFrame';

// On a large screen the app starts in a frame of its own, and must not start here as well.
if (!openPhoneFrame()) import('./start');
