import type { ReactNode } from 'react'

interface SettingsGroupProps {
  title: string
  hint?: string
  children: ReactNode
}

/** What belongs together, under one heading. */
export const SettingsGroup = ({ title, hint, children }: SettingsGroupProps) => (
  <section className="grid grid-cols-1 gap-3">
    <div>
      <h3 className="font-semibold">{title}</h3>
      {hint && <p className="text-sm text-soft">{hint}</p>}
    </div>
    {children}
  </section>
)

interface SettingProps {
  label: string
  hint?: string
  children: ReactNode
}

/** One choice with its name above it, and what it means beneath. */
export const Setting = ({ label, hint, children }: SettingProps) => (
  <div className="grid grid-cols-1 gap-1">
    <p className="text-sm text-soft">{label}</p>
    {children}
    {hint && <p className="text-sm text-soft">{hint}</p>}
  </div>
)
