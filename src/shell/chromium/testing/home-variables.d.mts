/** What to change in the environment so that a program takes the folder for its user's home, on every system. */
export function homeVariables(home: string): Record<string, string>
