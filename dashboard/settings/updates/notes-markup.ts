// Reads the few marks of a release's notes into a tree. Whatever else they hold, HTML included, stays text.

interface NotesElement {
  tag: 'h3' | 'h4' | 'p' | 'ul' | 'ol' | 'li' | 'strong' | 'code';
  children: NotesNode[];
}
export type NotesNode = NotesElement | string;

/** The mark that begins a line, and the element it stands for. */
const LINE_MARKS: [RegExp, NotesElement['tag']][] = [
  [/^###\s+/, 'h4'],
  [/^##?\s+/, 'h3'],
  [/^[-*]\s+/, 'ul'],
  [/^\d+[.)]\s+/, 'ol'],
];

/** Behind "!" it would be an image. No search goes past the next "[", so that a long row of them costs no more than other text. */
const WEB_LINK = /(?<!!)\[([^[\]]+)\]\(https?:[^\s)[]+\)/g;
const EMPHASIS = /(\*\*[^*]+\*\*|`[^`]+`)/;

function emphasised(text: string): NotesNode[] {
  // Splitting at a captured group puts the matches at the odd places.
  return text.split(EMPHASIS).flatMap((piece, index): NotesNode | NotesNode[] => {
    if (index % 2 === 0) return piece || [];
    return piece.startsWith('`')
      ? { tag: 'code', children: emphasised(piece.slice(1, -1)) }
      : { tag: 'strong', children: emphasised(piece.slice(2, -2)) };
  });
}

/** A link keeps only its words: the notes with working links are behind "View on GitHub". */
const notesInline = (text: string) => emphasised(text.replace(WEB_LINK, '$1'));

export function renderReleaseNotes(notes: string): NotesElement[] {
  const blocks: NotesElement[] = [];
  let openList: NotesElement | undefined;
  for (const line of notes.split('\n').map(raw => raw.trim())) {
    const [mark, tag] = LINE_MARKS.find(([begin]) => begin.test(line)) ?? ([/^/, 'p'] as const);
    const children = notesInline(line.replace(mark, ''));
    if (tag === 'ul' || tag === 'ol') {
      if (openList?.tag !== tag) {
        openList = { tag, children: [] };
        blocks.push(openList);
      }
      openList.children.push({ tag: 'li', children });
    } else {
      openList = undefined;
      if (line) blocks.push({ tag, children });
    }
  }
  return blocks.length ? blocks : [{ tag: 'p', children: ['No notes for this version yet.'] }];
}
