/** Vant's wheels tell where they stand only once they rest. Whoever taps a button before means what they show. */
document.addEventListener(
  'pointerdown',
  ({ target }) => {
    if ((target as Element).closest('.van-picker__columns')) return
    for (const wheel of document.querySelectorAll('.van-picker-column__wrapper'))
      wheel.dispatchEvent(new Event('transitionend'))
  },
  true,
)
