// Rewrites HLS playlists so that they name local files, and nothing else.
// Steam's streams are fragmented MP4: each begins with an init file, and the sound is a stream of its own.

/** The player switches between these by its size; the smaller ones exist for slow networks. */
const RUNGS = [720, 1080];
const TALLEST = Math.max(...RUNGS);
/** The sound is stored like a rung of this height. */
export const AUDIO_HEIGHT = 0;
export const MASTER_FILE = 'trailer.m3u8';

const VARIANT_TAG = '#EXT-X-STREAM-INF:';
const FORBIDDEN_TAG = /^#EXT-X-(?:KEY|PART(?=[:\s]))/;

export const playlistName = (height: number) => `trailer-${height}.m3u8`;

/** Players take a lone carriage return for a line end too. */
const linesOf = (text: string) => text.split(/\r\n|[\r\n]/);
const isUriLine = (line: string) => line.trim() !== '' && !line.trim().startsWith('#');
const namesAddress = (line: string) => isUriLine(line) || line.includes('URI=');

const attributeOf = (line: string, name: string) =>
  new RegExp(`[:,]${name}=(?:"([^"]*)"|([^,]*))`).exec(line)?.slice(1).find(Boolean) ?? '';

/** Keeps the tag's other attributes, but no second address among them. */
const withUri = (line: string, uri: string) => line.replace(/URI=(?:"[^"]*"|[^,]*)/g, `URI="${uri}"`);

function variantsOf(lines: string[]) {
  return lines.flatMap((line, tagAt) => {
    if (!line.startsWith(VARIANT_TAG)) return [];
    const uriAt = lines.findIndex((later, at) => at > tagAt && later.trim());
    const height = Number(attributeOf(line, 'RESOLUTION').split('x')[1]) || 0;
    return { line, tagAt, uriAt, height, uri: lines[uriAt]?.trim() ?? '' };
  });
}

/** The default rendition of an audio group. */
function audioOf(lines: string[], group: string) {
  const renditions = lines
    .map((line, tagAt) => ({ line, tagAt, uri: attributeOf(line, 'URI') }))
    .filter(({ line, uri }) => uri && line.startsWith('#EXT-X-MEDIA:') && attributeOf(line, 'TYPE') === 'AUDIO')
    .filter(({ line }) => attributeOf(line, 'GROUP-ID') === group);
  return renditions.find(({ line }) => attributeOf(line, 'DEFAULT') === 'YES') ?? renditions[0];
}

/** The usual rungs; of a trailer in odd sizes the tallest that is no taller than they are. */
function chosenOf(variants: ReturnType<typeof variantsOf>) {
  const usual = RUNGS.flatMap(rung => variants.find(({ height }) => height === rung) ?? []);
  if (usual.length) return usual;
  return variants
    .filter(({ height }) => height > 0 && height < TALLEST)
    .sort((a, b) => b.height - a.height)
    .slice(0, 1);
}

/** The streams to store, what no picture can do without first. Throws when there is none. */
export function localiseMaster(text: string) {
  const lines = linesOf(text);
  const variants = variantsOf(lines);
  if (!variants.length) throw new Error('master playlist has no variants');
  const chosen = chosenOf(variants);
  if (!chosen.length) throw new Error(`no variant up to ${TALLEST}p in the master playlist`);
  const group = chosen.map(({ line }) => attributeOf(line, 'AUDIO')).find(Boolean) ?? '';
  const audio = audioOf(lines, group);

  /** The master that lists only the rungs that were stored. */
  function textFor(heights: number[]) {
    const isDropped = (line: string) => namesAddress(line) || /^\s*#EXT-X-(STREAM-INF|MEDIA):/.test(line);
    const local = lines.map(line => (isDropped(line) ? null : line));
    for (const { line, tagAt, uriAt, height } of chosen.filter(({ height }) => heights.includes(height))) {
      local[tagAt] = withUri(line, playlistName(height)).replace(/\bAUDIO="[^"]*"/, () => `AUDIO="${group}"`);
      local[uriAt] = playlistName(height);
    }
    if (audio) local[audio.tagAt] = withUri(audio.line, playlistName(AUDIO_HEIGHT));
    return local.filter(line => line !== null).join('\n');
  }

  const streams = chosen.map(({ height, uri }) => ({ height, uri }));
  return { streams: audio ? [{ height: AUDIO_HEIGHT, uri: audio.uri }, ...streams] : streams, textFor };
}

/** The files to download, in playing order, and the playlist that names their copies. Throws for other shapes. */
export function localiseMedia(text: string, height: number) {
  const lines = linesOf(text).map(line => line.trim());
  const isMap = (line: string) => line.startsWith('#EXT-X-MAP');
  for (const line of lines) {
    const isPartOfFile = isMap(line) && (line.includes('BYTERANGE=') || !attributeOf(line, 'URI'));
    const tag = isPartOfFile ? '#EXT-X-MAP' : FORBIDDEN_TAG.exec(line)?.[0];
    if (tag) throw new Error(`playlist shape not localizable (${tag})`);
  }
  const segmentCount = lines.filter(isUriLine).length;
  if (!segmentCount) throw new Error('media playlist has no segments');

  // Segments are numbered from 0; init files take the numbers after them.
  const next = { segment: 0, map: segmentCount };
  const files: { uri: string; name: string }[] = [];
  function take(uri: string, kind: keyof typeof next) {
    const name = `trailer-${height}-${next[kind]++}.ts`;
    files.push({ uri, name });
    return name;
  }
  const local = lines.flatMap(line => {
    if (isUriLine(line)) return take(line, 'segment');
    if (isMap(line)) return `#EXT-X-MAP:URI="${take(attributeOf(line, 'URI'), 'map')}"`;
    return namesAddress(line) ? [] : line;
  });
  return { files, text: local.join('\n') };
}
