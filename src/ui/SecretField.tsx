import { Eye, EyeOff } from 'lucide-react'
import { type ComponentProps, useId, useState } from 'react'
import { IconButton } from './IconButton'
import { TextField } from './TextField'

interface SecretFieldProps extends Omit<ComponentProps<typeof TextField>, 'id' | 'type' | 'end'> {
  /** What the button is called that shows what was typed, and what once it is shown. */
  toggleLabels: { show: string; hide: string }
}

/** Hides what is typed, unless the user wants to see it. */
export function SecretField({ toggleLabels, ...field }: SecretFieldProps) {
  const [isShown, setShown] = useState(false)
  const id = useId()
  return (
    <TextField
      id={id}
      type={isShown ? 'text' : 'password'}
      // Shown, it is a text like any other to keyboards and spelling services.
      autoCapitalize="none"
      autoCorrect="off"
      spellCheck={false}
      end={
        <IconButton
          label={isShown ? toggleLabels.hide : toggleLabels.show}
          aria-pressed={isShown}
          aria-controls={id}
          onClick={() => setShown(!isShown)}
        >
          {isShown ? <EyeOff size={18} /> : <Eye size={18} />}
        </IconButton>
      }
      {...field}
    />
  )
}
