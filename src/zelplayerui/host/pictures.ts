/** Pictures that the page's server draws. */
export const picture = (kind: 'banner' | 'cover', title: string, motif: string, seed: number) =>
  `/pictures/${kind}?${new URLSearchParams({ motif, seed: String(seed), title })}`
