// The service that holds the feedback form: the same form to embed and as a page of its own.
import { SERVICES } from '../../../../common/services.ts';
import { escaped, html, type Service } from '../answers.ts';

const STYLE = `
  body { margin: 0 auto; padding: 28px; max-width: 640px; font: 17px/1.45 system-ui, sans-serif; color: #20242c; background: #fff }
  label { display: block; margin: 18px 0; font-weight: 600 }
  select, textarea, input { display: block; box-sizing: border-box; width: 100%; margin-top: 6px; font: inherit }
  select, textarea { padding: 10px; border: 1px solid #c6cad2; border-radius: 8px }
  button { padding: 10px 24px; border: 0; border-radius: 8px; font: inherit; color: #fff; background: #20242c }
`;

/**
 * The form names no address to send to, so it posts back to the one it was opened at, and `answer`
 * sees the same path again. Version and screen come from the query and are escaped; a missing one
 * shows as empty.
 */
const form = (query: URLSearchParams) => `<form method="post">
<label>What is it about?<select name="kind"><option>A bug<option>An idea<option>Something I like</select></label>
<label>Tell us more<textarea name="text" rows="5" required></textarea></label>
<label>Diagnostics file<input type="file" name="file"></label>
<p>Version ${escaped(query.get('version') ?? '')}, screen ${escaped(query.get('screen') ?? '')}</p>
<button>Send</button></form>`;

export const feedbackForm: Service = {
  hosts: [new URL(SERVICES.feedbackForms).hostname],
  answer({ url, method }) {
    // Exactly one word may follow: `/embed/a1` passes, `/embed/a1/x` and `/embed/a-b` do not.
    if (!/^\/(embed|r)\/\w+$/.test(url.pathname)) return null;
    // What was sent is not looked at: every POST to such a path gets the thanks.
    const body = method === 'POST' ? '<h1>Thank you</h1>' : form(url.searchParams);
    return html(`<!doctype html><meta charset="utf-8"><title>Feedback</title><style>${STYLE}</style>${body}`);
  },
};
