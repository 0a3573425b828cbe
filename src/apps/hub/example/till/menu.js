/** Prices in cents, for a pot or a plate. */
export const MENU = {
  sencha: { en: 'Sencha', ru: 'Сенча', price: 420 },
  ivan: { en: 'Fireweed tea', ru: 'Иван-чай', price: 380 },
  smoked: { en: 'Smoked black tea', ru: 'Копчёный чёрный чай', price: 450 },
  pie: { en: 'Cabbage pie', ru: 'Пирог с капустой', price: 310 },
  jam: { en: 'Cherry jam', ru: 'Вишнёвое варенье', price: 150 },
}

const EVENING_FROM = 18
const EVENING_SHARE = 0.9

/** After six everything costs a tenth less. */
export function priceOf(item, hour) {
  const { price } = MENU[item]
  return hour >= EVENING_FROM ? Math.round(price * EVENING_SHARE) : price
}
