/** Runs in the page. Scrolls the list of a card as a fling does: how long each frame took, and the most cards drawn at once. */
export async function fling(card, { frames, step, selector }) {
  let list = card
  while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement
  const times = []
  let cards = 0
  let before = await new Promise(requestAnimationFrame)
  while (times.length < frames) {
    list.scrollTop += step
    const now = await new Promise(requestAnimationFrame)
    times.push(now - before)
    before = now
    if (selector) cards = Math.max(cards, list.querySelectorAll(selector).length)
  }
  return { times, cards }
}
