// Hands a picture to the page as it arrives, and collects a copy meanwhile.

interface RelayOptions {
  /** Beyond this the copy is dropped and the relay goes on. */
  limit: number;
  /** The whole body; null when it was too large, broke off, or the page walked away. */
  onEnd(copy: Uint8Array | null): void;
  onError(error: unknown): void;
}

export function relayAndCollect(upstream: ReadableStream<Uint8Array>, { limit, onEnd, onError }: RelayOptions) {
  const reader = upstream.getReader();
  const parts: Uint8Array[] = [];
  let size = 0;
  let isCancelled = false;
  return new ReadableStream<Uint8Array>({
    async pull(page) {
      try {
        const { done, value } = await reader.read();
        // A cancel ends the pending read as if the body were complete.
        if (isCancelled) return;
        if (done) {
          onEnd(size > limit ? null : Buffer.concat(parts));
          return page.close();
        }
        size += value.length;
        if (size > limit) parts.length = 0;
        else parts.push(value);
        page.enqueue(value);
      } catch (error) {
        onError(error);
        onEnd(null);
        page.error(error);
      }
    },
    cancel(reason) {
      isCancelled = true;
      onEnd(null);
      return reader.cancel(reason);
    },
  });
}
