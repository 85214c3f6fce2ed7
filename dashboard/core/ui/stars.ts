// Five stars that show a game's rating and set it.
import { counted } from '../../../common/words.ts';
import { el } from './dom.ts';

export const starButtons = (rate: (stars: number) => void) =>
  [1, 2, 3, 4, 5].map(value =>
    el(
      'button',
      {
        'aria-label': `Rate ${counted(value, 'star')}`,
        'aria-pressed': 'false',
        onclick: () => rate(value),
      },
      '★',
    ),
  );

/** Lights those in `row` up to the rating. */
export function lightStars(row: Element, rating: number) {
  for (const [index, star] of row.querySelectorAll('button').entries()) {
    star.classList.toggle('on', index < rating);
    star.setAttribute('aria-pressed', String(index + 1 === rating));
  }
}
