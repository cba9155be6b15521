import { BlockList, isIPv6 } from 'node:net'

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

/** Of an IP address, also one that bears the name of an interface. */
export const isAtHome = (address: string) => home.check(address.replace(/%.*/, ''), isIPv6(address) ? 'ipv6' : 'ipv4')
