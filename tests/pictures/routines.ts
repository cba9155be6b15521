import type { Scene } from '../takePictures'
import { scenes as days } from './days'
import { scenes as focus } from './focus'
import { scenes as frames } from './frames'

/** All of them at once. */
export const scenes: Scene[] = [...days, ...frames, ...focus]
