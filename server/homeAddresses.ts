import { BlockList, isIPv6 } from 'node:net'
import { networkInterfaces } from 'node:os'

// Behind these addresses stand machines that trust whoever reaches them. Some VPNs give names outside them, which stay free.
const home = new BlockList()
for (const [net, prefix] of [
  ['0.0.0.0', 32],
  ['10.0.0.0', 8],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
] as const)
  home.addSubnet(net, prefix, 'ipv4')
for (const [net, prefix] of [
  ['::', 127],
  ['fc00::', 7],
  ['fe80::', 10],
] as const)
  home.addSubnet(net, prefix, 'ipv6')

/** None where a service may not see its network. */
export function ownAddresses() {
  try {
    return Object.values(networkInterfaces()).flatMap(found => found ?? [])
  } catch {
    return []
  }
}

/**
 * From in here, this machine's public addresses lead past the router's firewall, and so do those of its neighbours: they
 * share the first half of an IPv6 address. They change as the line does.
 */
function publicHome(): BlockList {
  const own = new BlockList()
  for (const { address, family, internal } of ownAddresses()) {
    // The /64 of ::1 holds all of IPv4.
    if (internal) continue
    if (family === 'IPv6') own.addSubnet(address, 64, 'ipv6')
    else own.addAddress(address, 'ipv4')
  }
  return own
}

/** Also its public addresses. */
function thisMachine(): BlockList {
  const own = new BlockList()
  for (const { address, family } of ownAddresses()) own.addAddress(address, family === 'IPv6' ? 'ipv6' : 'ipv4')
  return own
}

/** An IP address may bear the name of an interface. */
const isIn = (list: BlockList, address: string) =>
  list.check(address.replace(/%.*/, ''), isIPv6(address) ? 'ipv6' : 'ipv4')

export const isPrivate = (address: string) => isIn(home, address)

export const isThisMachine = (address: string) => isIn(thisMachine(), address)

export const isAtHome = (address: string) => isPrivate(address) || isIn(publicHome(), address)
