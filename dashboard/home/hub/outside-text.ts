// Reads public pages through the host, which may open addresses that the page itself may not.
import { desktop } from '../../core/desktop.ts';

/** `answered` is false when nobody could be reached or the server is in trouble: then the missing text proves nothing. */
export interface OutsideText {
  text: string | null;
  answered: boolean;
  /** Where the answer came from in the end. */
  url: string;
}

/** Wikis that take us for a robot refuse with 403, whether they have the page or not. */
const isAnswer = (status = 0) => status > 0 && status < 500 && status !== 403 && status !== 429;

async function fetchByPage(url: string): Promise<OutsideText> {
  const response = await fetch(url);
  const text = response.ok ? await response.text() : null;
  return { text, answered: isAnswer(response.status), url: response.url || url };
}

async function fetchByHost(url: string): Promise<OutsideText> {
  const answer = await desktop?.fetchText?.({ url });
  return { text: answer?.ok ? answer.text : null, answered: isAnswer(answer?.status), url: answer?.url || url };
}

/** Never fails. */
export async function fetchTextSmart(url: string): Promise<OutsideText> {
  try {
    return await (desktop?.fetchText ? fetchByHost(url) : fetchByPage(url));
  } catch {
    return { text: null, answered: false, url };
  }
}
