// Made-up programs: each is a file that says what it does when it is started.

export interface Program {
  /** The title of its window; "" for a program that shows none. */
  title: string;
  /** What its window says instead when no launcher has started it: it then asks who is playing. */
  loginTitle: string;
  width: number;
  height: number;
  /** Starts hidden, as a program in the notification area does. */
  hidden: boolean;
  /** Its window opens behind the one in front, as the system decides now and then. */
  opensBehind: boolean;
  /** A second start brings the running copy to the front. */
  single: boolean;
  /** It takes no orders before it is open: a start with one only opens it. */
  opensFirst: boolean;
  /** Another program that it starts in its turn. */
  starts: { path: string; andEnds?: boolean } | null;
  /** Ends together with the program that started it. */
  isPart: boolean;
  /** What it does when it is asked to close its window. */
  closing: 'ends' | 'hides' | 'stays';
  /** How long it loads before its window appears. */
  loadingMs: number;
  /** Runs protected: the system's lists do not tell its path. */
  unreadable: boolean;
  /** A PNG data address. */
  icon: string;
  /** Started without one of these, it ends at once, and whoever started it is not told. */
  needs: Needs;
  /** Set for Zolvarin's own programs, which are no pretence. */
  own: OwnProgram | null;
}

interface Needs {
  /** Its maker asks for administrator rights: only the shell starts it, and asks the user first. */
  admin?: boolean;
  /** Its launcher must start it: it asks there who is playing. */
  launcher?: boolean;
  argument?: string;
  /** It looks for its files where it is started. */
  ownFolder?: boolean;
}

export interface OwnProgram {
  role: 'setup' | 'stub' | 'app';
  version: string;
}

const SIGNATURE = 'MZ pretend program\n';

export function programFile(program: Partial<Program>, size = 0): string {
  return `${SIGNATURE}${JSON.stringify(program)}\n`.padEnd(size, '\0');
}

/** A file that says nothing opens a fullscreen window under its own name. */
export function readProgram(name: string, content: string): Program {
  const told = content.startsWith(SIGNATURE) ? (content.split('\n')[1] ?? '{}') : '{}';
  return {
    title: name.replace(/\.exe$/i, ''),
    loginTitle: '',
    width: 1920,
    height: 1080,
    hidden: false,
    opensBehind: false,
    single: false,
    opensFirst: false,
    starts: null,
    isPart: false,
    closing: 'ends',
    loadingMs: 0,
    unreadable: false,
    icon: '',
    needs: {},
    own: null,
    ...JSON.parse(told),
  };
}
