import { generate } from 'selfsigned';

/** A private key and a self-signed certificate for an IP address, both as PEM text. */
export interface Certificate {
  key: string;
  cert: string;
}

const TEN_YEARS = 3650 * 86_400_000;

export async function createCertificate(address: string): Promise<Certificate> {
  const { private: key, cert } = await generate([{ name: 'commonName', value: address }], {
    keyType: 'ec',
    algorithm: 'sha256',
    notAfterDate: new Date(Date.now() + TEN_YEARS),
    extensions: [{ name: 'subjectAltName', altNames: [{ type: 7, ip: address }] }],
  });
  return { key, cert };
}
