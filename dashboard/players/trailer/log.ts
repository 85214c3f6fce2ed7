// The trailers' lines in the diagnostics log.
import { playbackDiag } from '../../core/diag.ts';

export const trailerDiag = (message: string) => playbackDiag('trailers', message);
