/** A request to the stand-in, as its parts read it. */
export interface Call {
  method: string
  path: string
  query: URLSearchParams
  body: Record<string, unknown>
  authorization?: string
  accept: string
}

export interface Answer {
  status: number
  body?: object
}
