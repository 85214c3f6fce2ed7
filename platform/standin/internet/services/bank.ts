// The bank that confirms a card's payments: in a window that a shop has opened, and only with the shop's form.
import { escaped, type Service } from '../answers.ts';
import { page } from '../pages.ts';

export const BANK = 'https://confirm.bank.example';

const LOOK = { name: 'First Example Bank', home: BANK, top: '#123a5e', tint: '#7fc4ff', back: '#0d1a26', links: {} };

export const bank: Service = {
  hosts: [new URL(BANK).hostname],
  answer({ method, body }) {
    const payment = method === 'POST' && new URLSearchParams(body).get('payment');
    if (!payment) return { ...page(LOOK, LOOK.name, '<main><h1>This payment is not known</h1></main>'), status: 400 };
    const answer = (text: string) => `opener.postMessage('${text}', '*'); window.close()`;
    return page(
      LOOK,
      'Confirm your payment',
      `<main><h1>Is this payment yours?</h1><p>${escaped(payment)}</p>
<p><button class="button" onclick="${answer('paid')}">Confirm</button> <button class="button" onclick="${answer('refused')}">No</button></p></main>`,
    );
  },
};
