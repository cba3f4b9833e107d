/*
 * Catches errors that are thrown while the children render, and draws a crash screen in their
 * place. The `error` in the state decides which of the two is shown: React sets it through
 * `getDerivedStateFromError`, and the button on the crash screen clears it. This has to be a
 * class, because React offers no hook for catching such errors.
 */
import { Component, type ReactNode } from 'react';
import { View } from 'react-native';
import { noteFailedRun } from '#/core/failedRuns';
import { withCrashReporter } from '#/core/logging/crashReports';
import { i18n } from '#/i18n/i18n';
import { restartApp } from '#/platform/appState';
import { Button } from './Button';
import { Header } from './Header';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface State {
  error: Error | null;
}

/** Shows the crash screen if a child throws while it renders. */
export class ErrorBoundaryWrapper extends Component<{ children: ReactNode }, State> {
  override state: State = { error: null };

  static getDerivedStateFromError(error: Error): State {
    return { error };
  }

  /**
   * The report is made here and not in `getDerivedStateFromError`, which React calls during the
   * render, where side effects don't belong.
   */
  override componentDidCatch(error: Error) {
    withCrashReporter((reporter) => reporter.captureException(error));
    void noteFailedRun();
  }

  override render() {
    const { error } = this.state;
    if (!error) return this.props.children;
    return <FallbackComponent error={error} resetErrorBoundary={() => this.setState({ error: null })} />;
  }
}

interface FallbackProps {
  error: Error;
  resetErrorBoundary(): void;
}

export function FallbackComponent({ error, resetErrorBoundary }: FallbackProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.screen}>
      <Header
        center
        overline={i18n.t('device:error')}
        headline={i18n.t('error:default:title')}
        paragraph={i18n.t('error:default:message')}
      />
      <Button
        text={i18n.t('error:default:retry')}
        onPress={() => {
          // The restart is asked for first. Clearing the error then draws the children again in
          // the meantime, and if they throw once more, the crash screen comes back. The error was
          // already reported when it was caught, so a press reports it a second time.
          restartApp();
          resetErrorBoundary();
          withCrashReporter((reporter) => reporter.captureException(error));
        }}
      />
    </View>
  );
}

const sheet = createThemedStyles(({ backgroundSecondary }) => ({
  screen: {
    backgroundColor: backgroundSecondary,
    flex: 1,
    justifyContent: 'space-between',
    paddingTop: 100,
    paddingBottom: 32,
    paddingHorizontal: 10,
  },
}));
