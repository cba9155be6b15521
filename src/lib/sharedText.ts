import { isSingleWebAddress, webAddressForm } from './titleText'

const addressAtEnd = new RegExp(`^(.*\\S)\\s+(${webAddressForm})$`, 'isu')
const anyAddress = new RegExp(webAddressForm, 'iu')

function hostName(address: string): string {
  return URL.canParse(address) ? new URL(address).hostname.replace(/^www\./, '') : address
}

/** A shared text as the title and notes of a task: an address goes into the notes. */
export function splitTitleAndUrl(text: string | null | undefined): { title: string; notes: string } {
  const shared = text?.trim() ?? ''
  if (isSingleWebAddress(shared)) return { title: hostName(shared), notes: shared }
  const [, title, address] = shared.match(addressAtEnd) ?? []
  return title && address && !anyAddress.test(title) ? { title, notes: address } : { title: shared, notes: '' }
}
