// What a project's focus sessions can look like.

export const hyperZelvoIconGroups = [
  {
    name: 'Education',
    icons: ['BookOpen', 'GraduationCap', 'Brain', 'Calculator', 'FlaskConical', 'Pencil', 'Globe', 'Microscope'],
  },
  {
    name: 'Work',
    icons: ['Briefcase', 'Code2', 'LineChart', 'Target', 'LayoutDashboard', 'Clipboard', 'Users', 'Mail'],
  },
  { name: 'Health', icons: ['Dumbbell', 'Heart', 'Activity', 'Apple', 'Moon', 'Bike', 'Leaf', 'Trophy'] },
  {
    name: 'Creative',
    icons: ['Music', 'Camera', 'Palette', 'Lightbulb', 'Wand2', 'Headphones', 'Mic', 'Film'],
  },
]

export const hyperZelvoColors = [
  { name: 'Indigo', hex: '#4f46e5' },
  { name: 'Blue', hex: '#2563eb' },
  { name: 'Teal', hex: '#0d9488' },
  { name: 'Green', hex: '#16a34a' },
  { name: 'Amber', hex: '#d97706' },
  { name: 'Orange', hex: '#ea580c' },
  { name: 'Rose', hex: '#e11d48' },
  { name: 'Purple', hex: '#9333ea' },
]
