// Many virus scanners look into encrypted connections and sign them anew, with a certificate that Windows trusts
// and Node does not know. Windows' certificates are read only then: they take a while, and few PCs need them.
import * as tls from 'node:tls';

const UNKNOWN_SIGNER = [
  'SELF_SIGNED_CERT_IN_CHAIN',
  'UNABLE_TO_GET_ISSUER_CERT',
  'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
];

/** Electron's Node has them; the types are those of an older one. */
const { getCACertificates, setDefaultCACertificates } = tls as unknown as {
  getCACertificates(kind: 'default' | 'system'): string[];
  setDefaultCACertificates(certificates: string[]): void;
};

const trustWindows = () => setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')]);

export function createTrustingFetch(send = globalThis.fetch, trust = trustWindows): typeof globalThis.fetch {
  let isTrusted = false;
  return async (url, init) => {
    try {
      return await send(url, init);
    } catch (error) {
      const { code = '' } = ((error as Error).cause ?? {}) as NodeJS.ErrnoException;
      if (!UNKNOWN_SIGNER.includes(code)) throw error;
      if (!isTrusted) trust();
      isTrusted = true;
      return send(url, init);
    }
  };
}
