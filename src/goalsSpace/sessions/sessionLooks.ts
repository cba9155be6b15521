// What a project's focus sessions can look like.

export const hyperZelvoIconGroups = [
  {
    name: 'education',
    icons: ['BookOpen', 'GraduationCap', 'Brain', 'Calculator', 'FlaskConical', 'Pencil', 'Globe', 'Microscope'],
  },
  {
    name: 'work',
    icons: ['Briefcase', 'Code2', 'LineChart', 'Target', 'LayoutDashboard', 'Clipboard', 'Users', 'Mail'],
  },
  { name: 'health', icons: ['Dumbbell', 'Heart', 'Activity', 'Apple', 'Moon', 'Bike', 'Leaf', 'Trophy'] },
  {
    name: 'creative',
    icons: ['Music', 'Camera', 'Palette', 'Lightbulb', 'Wand2', 'Headphones', 'Mic', 'Film'],
  },
] as const

/**
 * The first hex is also written out in sessionFields, as the colour of a block that has none, and
 * 'BookOpen' is the icon there. Whoever changes either here has to change it there too. With "as
 * const" the names and values keep their literal types and are read-only.
 */
export const hyperZelvoColors = [
  { name: 'indigo', hex: '#4f46e5' },
  { name: 'blue', hex: '#2563eb' },
  { name: 'teal', hex: '#0d9488' },
  { name: 'green', hex: '#16a34a' },
  { name: 'amber', hex: '#d97706' },
  { name: 'orange', hex: '#ea580c' },
  { name: 'rose', hex: '#e11d48' },
  { name: 'purple', hex: '#9333ea' },
] as const
