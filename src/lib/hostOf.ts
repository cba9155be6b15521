/** With its port; empty for what is no address. */
export const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).host : '')
