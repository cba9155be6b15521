import { Eye, EyeOff } from 'lucide-react'
import { useId, useState } from 'react'
import { IconButton } from '../ui/IconButton'
import { TextField } from '../ui/TextField'

interface PasswordFieldProps {
  name: string
  label: string
  /** What the toggle calls the field, where that differs from its label. */
  toggleName?: string
  autoComplete: 'new-password' | 'current-password'
  placeholder: string
}

export function PasswordField({ toggleName, ...field }: PasswordFieldProps) {
  const [isShown, setIsShown] = useState(false)
  const id = useId()
  return (
    <TextField
      id={id}
      type={isShown ? 'text' : 'password'}
      required
      minLength={8}
      maxLength={128}
      // Shown, it is a text like any other to keyboards and spelling services.
      autoCapitalize="none"
      autoCorrect="off"
      spellCheck={false}
      end={
        <IconButton
          label={`${isShown ? '隐藏' : '显示'}${toggleName ?? field.label}`}
          aria-pressed={isShown}
          aria-controls={id}
          onClick={() => setIsShown(!isShown)}
        >
          {isShown ? <EyeOff size={18} /> : <Eye size={18} />}
        </IconButton>
      }
      {...field}
    />
  )
}
