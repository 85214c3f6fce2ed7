// Uninstall entries name a program or an icon, not a folder.
import { parentPath } from '../../platform/paths.ts';

/** The folder of the program or icon that a registry text begins with; "" when it names neither. */
export function dirFromPathValue(value: string | undefined): string {
  const text = (value ?? '').trim();
  const quoted = text.match(/^"([^"]*)"/)?.[1];
  // Unquoted, an icon index follows a comma and switches follow the program.
  const beforeComma = text.split(',')[0] ?? '';
  const bare = beforeComma.match(/^.*?\.exe/i) ?? beforeComma.match(/^.*?\.ico/i);
  const path = (quoted ?? bare?.[0] ?? '').trim();
  return /\.(exe|ico)$/i.test(path) ? parentPath(path) : '';
}
