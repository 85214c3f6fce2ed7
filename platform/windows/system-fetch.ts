// What Windows knows of the network and Node does not. It is asked only after a failure: few PCs need it, and it takes
// a while. Many virus scanners look into encrypted connections and sign them anew, with a certificate that Windows
// trusts; many a VPN program is a proxy in Windows' settings.
import * as http from 'node:http';
import * as tls from 'node:tls';
import { app, session } from 'electron';
import { attempt } from '../../common/attempt.ts';
import { retryingFetch } from './retrying-fetch.ts';

/** Electron's Node has them; the types are those of an older one. */
const { getCACertificates, setDefaultCACertificates } = tls as unknown as {
  getCACertificates(kind: 'default' | 'system'): string[];
  setDefaultCACertificates(certificates: string[]): void;
};
const { setGlobalProxyFromEnv } = http as unknown as {
  /** Answers how to undo it. */
  setGlobalProxyFromEnv(env: Record<string, string>): () => void;
};

let leaveProxy = () => {};

export const systemFetch = retryingFetch(globalThis.fetch, {
  trustCertificates: () =>
    attempt(() => setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')])),
  proxyFor: async url => (app.isReady() ? session.defaultSession.resolveProxy(url) : ''),
  useProxy(address) {
    leaveProxy();
    const proxy = `http://${address}`;
    const env = { http_proxy: proxy, https_proxy: proxy, no_proxy: 'localhost,127.0.0.1,::1' };
    leaveProxy = (address && attempt(() => setGlobalProxyFromEnv(env))) || (() => {});
  },
});
