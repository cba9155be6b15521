/** The first letter of a name. */
export const Avatar = ({ name = '', size }: { name?: string /** In pixels. */; size: number }) => (
  <span
    aria-hidden
    className="grid shrink-0 place-items-center rounded-full bg-gray-600 leading-none text-white"
    style={{ width: size, height: size, fontSize: size * 0.6 }}
  >
    {[...name.trim()][0]?.toUpperCase()}
  </span>
)
