// What the trailer's session and the player in the frame, a stream or an embed, say to each other.

export interface FramePlayer {
  /** Unmuting may raise the volume, which is therefore set afterwards. */
  setMuted(isMuted: boolean): void;
  /** From 0 to 1. */
  setVolume(gain: number): void;
  isPlaying(): boolean;
  /** From the start when it has ended. */
  play(): void;
  /** The log line for a start that takes too long. */
  stallLine(): string;
}

/** "gone" is what its site no longer has. "unclear" is most often only late, so the media may be sound. */
export type Trouble = 'damaged' | 'gone' | 'unclear';

/** A player tells nothing after its signal has ended, and then removes itself. */
export interface FrameEvents {
  /** Its library has loaded and it stands in the frame: from here the time to start counts. */
  built(player: FramePlayer): void;
  playing(): void;
  paused(): void;
  ended(): void;
  failed(logLine: string, trouble: Trouble): void;
}

/** `source` is a stream's address or a video's id; the game's title is for the log. */
export type OpenPlayer = (source: string, title: string, events: FrameEvents, signal: AbortSignal) => unknown;
