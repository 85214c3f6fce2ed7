// Protects texts with a key of this pretend PC's user, as Windows does with the account's own.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { Secrets } from '../platform.ts';

const CIPHER = 'aes-256-gcm';
const START_BYTES = 12;
const SEAL_BYTES = 16;

export function createSecrets(keyFile: string): Secrets {
  const key = () => {
    if (!existsSync(keyFile)) writeFileSync(keyFile, randomBytes(32), { mode: 0o600 });
    return readFileSync(keyFile);
  };
  return {
    available: async () => true,
    async protect(text) {
      const start = randomBytes(START_BYTES);
      const cipher = createCipheriv(CIPHER, key(), start);
      const hidden = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([start, cipher.getAuthTag(), hidden]);
    },
    async reveal(bytes) {
      const [start, seal, hidden] = [
        bytes.subarray(0, START_BYTES),
        bytes.subarray(START_BYTES, START_BYTES + SEAL_BYTES),
        bytes.subarray(START_BYTES + SEAL_BYTES),
      ];
      try {
        const cipher = createDecipheriv(CIPHER, key(), start).setAuthTag(seal);
        return Buffer.concat([cipher.update(hidden), cipher.final()]).toString('utf8');
      } catch {
        throw new Error('This text was protected by another user or on another PC.');
      }
    },
  };
}
