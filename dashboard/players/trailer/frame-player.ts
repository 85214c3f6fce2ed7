// What the trailer's session and the player in the frame, a stream or an embed, say to each other.

export interface FramePlayer {
  setMuted(isMuted: boolean): void;
  /** From 0 to 1. */
  setVolume(gain: number): void;
  isPlaying(): boolean;
  /** The log line for a start that takes too long. */
  stallLine(): string;
}

/** A player tells nothing after its signal has ended, and then removes itself. */
export interface FrameEvents {
  /** Its library has loaded and it stands in the frame: from here the time to start counts. */
  built(player: FramePlayer): void;
  playing(): void;
  paused(): void;
  ended(): void;
  /** The media would not play. */
  failed(logLine: string): void;
  /** There is nothing to play it with, which says nothing about the media. */
  unavailable(logLine: string): void;
}

/** `source` is a stream's address or a video's id; the game's title is for the log. */
export type OpenPlayer = (source: string, title: string, events: FrameEvents, signal: AbortSignal) => unknown;
