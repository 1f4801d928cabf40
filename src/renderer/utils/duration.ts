/** Minutes as the rows of videos say them: "1h35 min", "2h", "05 min"; nothing for an unknown duration. */
export function formatDuration(duration: number | undefined): string {
  if (!duration) return ''
  const hours = Math.floor(duration / 60)
  const minutes = Math.floor(duration % 60)
  return (hours ? `${hours}h` : '') + (minutes ? `${String(minutes).padStart(2, '0')} min` : '')
}
