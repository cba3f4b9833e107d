import { appConfigDefaults } from '../environment';
import type { FactoryResetHelp, FactoryResetHelpCenter } from './AppConfig';

const faq = `${appConfigDefaults.webviewDefaultUrl}faq`;

const link = (url: string, label: string) => `<link:${url}/>${label}<link>`;

const help = (title: string, headline: string, intro: string, steps: string[]): FactoryResetHelp => ({
  title,
  overline: 'Reset to Factory Settings',
  headline,
  intro,
  steps: Object.fromEntries(steps.map((text, index) => [`${index + 1}.`, text])),
  attention:
    '*Attention*\nIf the device belongs to a group, remove it from the group after the reset and add it again.',
});

/**
 * How to reset each kind of device by hand. Text between two asterisks is emphasised. A link is written
 * `<link:address/>label<link>`.
 */
export const factorResetHelpCenter: FactoryResetHelpCenter = {
  help_center: {
    overline: 'Help Center',
    headline: 'Device not found?',
    paragraph:
      'Please reset your device to factory settings to establish the connection again. Choose the device that you want to connect.',
  },
  products: {
    lighting: help(
      'Lamps',
      'Resetting the Lamp',
      'You reset a lamp by switching its power off and on several times, at the wall switch or at the plug.',
      [
        'Cut the power of the lamp.',
        'Switch the power on again for *5 seconds*, then cut it.',
        'Repeat this *at least 4 more times*, until the lamp lights up by itself.',
        `Leave the lamp switched on and go on with the set-up. See also: *${link(`${faq}/lamps`, 'Setting up lamps')}*`,
      ],
    ),
    zr2: help(
      'Puvra Vacuum Cleaner',
      'Resetting the Vacuum Cleaner',
      'You reset the vacuum cleaner with the two buttons on its front. It has to be switched on.',
      [
        'Press the buttons *"Spot"* and *"Dock"* together and hold them for *3 seconds*.',
        'Let go when you hear *two short beeps*. The Wi-Fi light now flashes fast.',
        `Go on with the set-up. See also: *${link(`${faq}/vacuum-cleaner`, 'Setting up the vacuum cleaner')}*`,
      ],
    ),
    'tr-vqmx5': help(
      'Bandix',
      'Resetting the Bandix-B',
      'You reset the LED strip with the yellow button on its control unit. The strip has to be connected to power.',
      [
        'Press the *yellow button* on the control unit and hold it for *7 seconds*.',
        'The strip lights up brightly and then *flashes blue*.',
        `Go on with the set-up. See also: *${link(faq, 'Questions and answers')}*`,
      ],
    ),
    ledshield: help(
      'LED Shield',
      'Reset LED Shield',
      'You reset the LED shield with the button on the small box in its power cable.',
      [
        'Connect the LED shield to power.',
        'Press the button on the box and hold it for about *7 seconds*, until the colours alternate between *red, blue and green*.',
        'The LED shield is now ready to be connected.',
      ],
    ),
    airpurifier: help(
      'Air Puvra',
      'Reset Air Puvra',
      'You reset the air purifier with the Play button on its panel, right after plugging it in.',
      [
        'Unplug the air purifier and plug it in again.',
        'Press the *Play button* at once and hold it for *7 seconds*, until the panel goes dark.',
        'Press the Play button again, until the *Wi-Fi symbol* and the *LED ring* pulse blue.',
        'The air purifier is now ready to be connected.',
      ],
    ),
    drinu: help(
      'Fountain',
      'Reset Fountain',
      'You reset the fountain with its power button. This erases the stored Wi-Fi settings.',
      [
        'Press the power button and hold it for *10 seconds*, until the LED *blinks blue twice*.',
        'The LED now alternates between *red and blue*: the fountain is ready to be connected.',
      ],
    ),
  },
};
