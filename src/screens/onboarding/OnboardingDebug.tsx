/*
 * Lists the state of the setup as lines of text: the step, the device, the last error, the retries
 * and the connections. Most values come from the context it is given, others from the stores, and
 * the broker's address is read asynchronously.
 */
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import type { Connections } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { getTerms } from '#/core/appSlice';
import { getMqttEndpoint } from '#/core/environment';
import { warnS } from '#/core/logging/log';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { StepProps } from './StepProps';

/**
 * Removes `client` from each connection and prints the remaining fields as indented JSON. The keys
 * of the map are dropped too, and without connections the result is "[]".
 */
const formatConnections = (connections: Connections): string =>
  JSON.stringify(
    Object.values(connections).map(({ client: _, ...connection }) => connection),
    null,
    2,
  );

/** Shows the state of the setup to developers, without the device's keys. */
export function OnboardingDebug({ step, context }: Omit<StepProps, 'send'>) {
  const [styles] = useTheme(sheet);
  const { device, error, connections } = context;
  const isFocused = useIsFocused();
  const [broker, setBroker] = useState('');
  useEffect(() => {
    // Reads the address anew each time the screen gains focus. Until the first answer the line
    // stays empty, and a failure is logged and leaves the previous address in place.
    if (!isFocused) return;
    getMqttEndpoint().then(setBroker, (failure) =>
      warnS('OnboardingScreen', "The broker's address could not be read", failure),
    );
  }, [isFocused]);
  const current = useConnectionStore((store) => store.connections);
  // JSON.stringify returns undefined for a missing error, hence the `??` after it. The two lists
  // of connections can differ: one is from the setup's context, the other from the app's
  // connection store.
  const lines = [
    `STEP: ${step}`,
    `ONBOARDING MODE: ${useSelector(getOnboardingMode)}`,
    `LOCALDEVICEID: ${device.unit_id}`,
    `CLOUD_DEVICE_ID: ${useSelector(getDeviceById(device.unit_id))?.cloudDeviceId ?? ''}`,
    `PRODUCT_ID: ${device.product_id}`,
    `MQTT: ${broker}`,
    `ERROR CODE: ${error?.errorCode ?? ''}`,
    `CURRENT ERROR: ${JSON.stringify(error) ?? ''}`,
    `AP RETRIES: ${context.apcConnectRetries}`,
    `TCP RETRIES: ${context.tcpConnectRetries}`,
    `POLICY VERSION: ${useSelector(getTerms).privacyPolicyVersion ?? ''}`,
    `DEVICE FW: ${device.fw_version}`,
    `DEBUG: Connections: ${formatConnections(connections)}`,
    `DEBUG: Connection Main State: ${formatConnections(current)}`,
  ];
  // The key is the label of the line. The search for ': ' starts at 7 to skip the one in "DEBUG:
  // ", so the last two lines get the keys "DEBUG: Connections" and "DEBUG: Connection Main State"
  // instead of the same one.
  return (
    <View style={styles.lines}>
      {lines.map((line) => (
        <Paragraph key={line.slice(0, line.indexOf(': ', 7))} text={line} style={styles.line} />
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ border, size }) => ({
  lines: { borderTopWidth: 1, borderColor: border, paddingTop: size.m },
  line: { fontSize: 11, lineHeight: 15 },
}));
