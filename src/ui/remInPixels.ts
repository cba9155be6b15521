const usual = 16

/** Grows with the text that somebody has chosen for the browser. Also to be asked where there is no page. */
export const remInPixels = () =>
  globalThis.document ? Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || usual : usual
