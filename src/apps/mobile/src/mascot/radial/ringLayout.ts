/** A half ring low in the window, where the thumb reaches, with `count` points on it from left to right. */
export function ringLayout(width: number, height: number, count: number) {
  const cx = width / 2
  const cy = height - Math.min(0.26 * height, 220)
  const r = Math.min(0.39 * width, 168)
  const points = Array.from({ length: count }, (_, i) => {
    const angle = -Math.PI / 2 + (i * Math.PI) / Math.max(1, count - 1)
    return { x: cx + r * Math.sin(angle), y: cy - r * Math.cos(angle) }
  })
  return { cx, cy, r, points }
}
