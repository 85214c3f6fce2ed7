// Tries a failed request again for as long as the system knows a way that was not taken yet.

const UNKNOWN_SIGNER = [
  'SELF_SIGNED_CERT_IN_CHAIN',
  'UNABLE_TO_GET_ISSUER_CERT',
  'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
];

interface SystemNetwork {
  /** From then on, what the system trusts counts. */
  trustCertificates(): void;
  /** As the engine words it: "PROXY 127.0.0.1:7890; DIRECT". */
  proxyFor(url: string): Promise<string>;
  /** For all requests from then on; "" for none. */
  useProxy(address: string): void;
}

export function retryingFetch(send: typeof fetch, system: SystemNetwork): typeof fetch {
  let isTrusting = false;
  let proxy = '';

  async function findProxy(url: string) {
    const answer = await system.proxyFor(url).catch(() => '');
    const [, address = ''] = /^PROXY ([^;\s]+)/.exec(answer) ?? [];
    if (address !== proxy) system.useProxy(address);
    proxy = address;
  }

  return async (url, init) => {
    for (;;) {
      const [usedProxy, wasTrusting] = [proxy, isTrusting];
      try {
        return await send(url, init);
      } catch (error) {
        const { code = '' } = ((error as Error).cause ?? {}) as NodeJS.ErrnoException;
        if (!code || init?.signal?.aborted) throw error;
        if (UNKNOWN_SIGNER.includes(code)) {
          if (!isTrusting) system.trustCertificates();
          isTrusting = true;
        } else await findProxy(String(url));
        // Another request that failed at the same time may have found the way already.
        if (proxy === usedProxy && isTrusting === wasTrusting) throw error;
      }
    }
  };
}
