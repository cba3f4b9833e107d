/*
 * Shows what the current linking status means. The status picks a function from a table, the
 * function builds a message in the user's language, and a single layout renders the parts that the
 * message has. The button neither links nor unlinks: it only sets the next status, for which
 * AlexaScreen opens a confirmation sheet. Statuses that have such a sheet get a message without a
 * button, because the sheet already asks the question.
 */
import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import type { RGBColor } from '#/core/colors/colors';
import { hexToRgb, rgbToHex } from '#/core/colors/colorTexts';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { openAlexaDownloadPage } from '../assistantApps';
import { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { useAlexaState } from './AlexaState';
import { AlexaStatusViewContainer } from './AlexaStatusViewContainer';

/**
 * A part that is missing is left out of the view, except for the paragraph, which has a
 * substitute.
 */
interface StatusMessage {
  /** Shown in small capitals. */
  title?: string;
  outcome?: string;
  /**
   * Colours both the title and the outcome. Without it, they keep the usual colour of a paragraph.
   */
  tone?: 'success' | 'failure';
  /** If missing, the view explains what a linked user can do. */
  paragraph?: string;
  /** The text of a button, and the status that it leads to. */
  next?: [text: string, status: AlexaLinkingStatus];
  isWaiting?: boolean;
}

const connect = (t: TFunction): StatusMessage['next'] => [
  t('setting:alexa_app_connect'),
  AlexaLinkingStatus.LinkingPermission,
];
const unlink = (t: TFunction): StatusMessage['next'] => [
  t('setting:alexa_unlink_button'),
  AlexaLinkingStatus.UnlinkConfirmation,
];

const invitation = (t: TFunction): StatusMessage => ({ paragraph: t('setting:alexa_what_is') });
/**
 * Has no paragraph, so the view adds LinkedAbilities. UnlinkConfirmation uses this too, since the
 * account stays linked until the user confirms.
 */
const linked = (t: TFunction): StatusMessage => ({ outcome: t('setting:alexa_linked'), tone: 'success' });
const waiting = (t: TFunction): StatusMessage => ({
  outcome: t('setting:alexa_linking_in_progress'),
  paragraph: t('setting:alexa_linking_in_progress_user_friendly'),
  isWaiting: true,
});

/**
 * The Record type demands an entry for each status, so a new status without a message doesn't
 * compile.
 */
const messages: Record<AlexaLinkingStatus, (t: TFunction) => StatusMessage> = {
  LinkingRequired: (t) => ({ ...invitation(t), next: connect(t) }),
  LinkingPermission: invitation,
  LinkingRequestedFromAlexaApp: invitation,
  LinkingInProgress: waiting,
  LinkingInProgressInAlexaApp: waiting,
  LinkingSuccess: (t) => ({
    title: t('congratulation:headline'),
    outcome: t('setting:alexa_connected_success'),
    tone: 'success',
    next: unlink(t),
  }),
  LinkingError: (t) => ({
    title: t('setting:alexa_error'),
    tone: 'failure',
    paragraph: t('setting:alexa_error_description'),
    next: connect(t),
  }),
  AlreadyLinked: (t) => ({ ...linked(t), next: unlink(t) }),
  UnlinkConfirmation: linked,
  // The account can be linked again now, so the invitation and its button return below the news
  // that unlinking worked.
  UnlinkSuccess: (t) => ({
    ...invitation(t),
    outcome: t('setting:alexa_unlinked_success'),
    tone: 'success',
    next: connect(t),
  }),
  // Trying again opens the confirmation sheet once more, so nothing is unlinked without a second
  // consent.
  UnlinkError: (t) => ({
    title: t('common:error_title'),
    tone: 'failure',
    paragraph: t('setting:alexa_paragraph_unlink_error'),
    next: ['Try again', AlexaLinkingStatus.UnlinkConfirmation],
  }),
};

export function AlexaStatusView() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { alexaLinkingStatus, setAlexaLinkingStatus } = useAlexaState();
  // For AlreadyLinked, this yields an outcome, the tone 'success' and a next step. The view then
  // shows one coloured line, LinkedAbilities and the unlink button, but no title and no loading
  // button.
  const { title, outcome, tone, paragraph, next, isWaiting } = messages[alexaLinkingStatus](t);
  const color = tone && styles[tone];
  return (
    <AlexaStatusViewContainer>
      {title && <Paragraph center text={title} style={[styles.title, color]} />}
      {outcome && <Paragraph center text={outcome} style={color} />}
      {paragraph ? <Paragraph text={paragraph} /> : <LinkedAbilities />}
      {next && <Button text={next[0]} onPress={() => setAlexaLinkingStatus(next[1])} />}
      {isWaiting && <Button loading />}
    </AlexaStatusViewContainer>
  );
}

/** Explains what a linked user can do, or offers to download the Alexa app if this phone lacks it. */
function LinkedAbilities() {
  const { t } = useTranslation();
  const { isAlexaAppInstalled } = useAlexaState();
  if (isAlexaAppInstalled) return <Paragraph text={t('setting:alexa_paragraph_linked')} />;
  return (
    <>
      <SpanFormatter data={t('setting:alexa_linked_but_alexa_app_not_installed')} />
      <Button
        text={t('setting:download_alexa')}
        onPress={() => void openAlexaDownloadPage().catch(() => {}) /* the user sees that nothing opens */}
      />
    </>
  );
}

/**
 * Mixes a third of the text's colour into red or green. These signal colours are the same in every skin, and would be
 * hard to read in some.
 */
function blendWithText(signal: string, text: string): string {
  const [from, to] = [hexToRgb(signal), hexToRgb(text)];
  // If either colour can't be read as hex, the signal colour is used unmixed.
  if (!from || !to) return signal;
  // Weighs the signal twice and the text once. A signal channel of 200 and a text channel of 50
  // give (400 + 50) / 3 = 150. The result lies between the two channels, so it can't leave their
  // range.
  const mix = (channel: keyof RGBColor) => Math.round((2 * from[channel] + to[channel]) / 3);
  return rgbToHex({ red: mix('red'), green: mix('green'), blue: mix('blue') });
}

/**
 * The components above may use this constant although it is declared last, because they read it
 * only when they render. The blended colours are derived from the theme's colours, not fixed here.
 */
const sheet = createThemedStyles(({ green, red, text }) => ({
  title: { ...Fonts.overline, textTransform: 'uppercase' },
  success: { color: blendWithText(green, text) },
  failure: { color: blendWithText(red, text) },
}));
