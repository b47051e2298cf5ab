/*
 * Finds the card nearest the middle of a horizontal rail and shows it through the card classes,
 * the counter and the buttons' disabled state. The position is measured afresh on each scroll or
 * resize, so swiping and clicking end in the same update.
 */
import { all } from './support.ts';

const centreOf = (element: Element) => element.getBoundingClientRect().left + element.clientWidth / 2;

const twoDigits = (count: number) => String(count).padStart(2, '0');

/** The current card follows the rail's scrolling; the buttons only scroll. An incomplete gallery is left alone. */
export function setupGallery(gallery: Element): void {
  const rail = gallery.querySelector('.vp1-gallery-rail');
  const cards = rail ? all(rail, '.vp1-gallery-card') : [];
  const buttons = all<HTMLButtonElement>(gallery, '.vp1-gallery-controls button');
  const counter = gallery.querySelector('.vp1-gallery-controls span');
  const [previous, next] = buttons;
  if (!rail || cards.length === 0 || !previous || !next) return;

  const last = cards.length - 1;
  let current = 0;

  const update = () => {
    const railCentre = centreOf(rail);
    const distances = cards.map((card) => Math.abs(centreOf(card) - railCentre));
    // A tie goes to the earlier card. With three cards 300, 20 and 340 pixels from the centre,
    // current becomes 1 and the counter reads "02 / 03".
    current = distances.indexOf(Math.min(...distances));
    for (const [index, card] of cards.entries()) card.classList.toggle('current', index === current);
    if (counter) counter.textContent = `${twoDigits(current + 1)} / ${twoDigits(cards.length)}`;
    previous.disabled = current === 0;
    next.disabled = current === last;
  };

  for (const button of buttons) {
    button.addEventListener('click', () => {
      // current still holds the last measured card here, and changes only as the rail moves.
      const target = button === previous ? Math.max(0, current - 1) : Math.min(last, current + 1);
      cards[target]?.scrollIntoView({ behavior: 'smooth', inline: 'center', block: 'nearest' });
    });
  }
  rail.addEventListener('scroll', update, { passive: true });
  window.addEventListener('resize', update);
  update();
}
