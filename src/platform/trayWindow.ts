// The desktop shell opens the tray window as the same page with the parameter "tray".
const tray = typeof location !== 'undefined' && new URLSearchParams(location.search).has('tray')

export const isTrayWindow = () => tray
