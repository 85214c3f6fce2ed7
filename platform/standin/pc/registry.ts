// The pretend PC's registry, and the `reg` command in Windows' own words.
import type { MachineStore, RegistryValue } from './machine.ts';

const HIVES: Record<string, string> = {
  HKLM: 'HKEY_LOCAL_MACHINE',
  HKCU: 'HKEY_CURRENT_USER',
  HKCR: 'HKEY_CLASSES_ROOT',
  HKU: 'HKEY_USERS',
};

export interface Registry {
  get(key: string, name: string): string | undefined;
  /** Texts become REG_SZ, numbers REG_DWORD. */
  set(key: string, values: Record<string, string | number>): void;
  /** Without a name: the key with everything below it. */
  remove(key: string, name?: string): void;
  /** Runs `reg` with these arguments. */
  command(args: readonly string[]): { code: number; stdout?: string; stderr?: string };
}

const fullKey = (key: string) => {
  const [hive = '', ...rest] = key.replace(/\\+$/, '').split('\\');
  return [HIVES[hive.toUpperCase()] ?? hive.toUpperCase(), ...rest].join('\\');
};

const same = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();
const isBelow = (key: string, parent: string) => key.toLowerCase().startsWith(`${parent.toLowerCase()}\\`);

/** A key stands before what lies below it, and its neighbours follow by name. */
const byPath = (a: string, b: string) => {
  const [first, second] = [a, b].map(key => key.toUpperCase().replaceAll('\\', '\0'));
  return (first ?? '') < (second ?? '') ? -1 : 1;
};

const dword = (data: string | number) => `0x${(Number(data) >>> 0).toString(16)}`;

const valueLine = ([name, { type, data }]: [string, RegistryValue]) =>
  `    ${name || '(Default)'}    ${type}    ${data}`;

export function createRegistry(machine: MachineStore): Registry {
  const keys = () => machine.read().registry;
  function find(key: string) {
    const registry = keys();
    return key in registry ? key : Object.keys(registry).find(known => same(known, key));
  }
  const valuesOf = (key: string) => keys()[find(key) ?? ''] ?? {};
  const nameIn = (values: object, name: string) => Object.keys(values).find(known => same(known, name));

  function write(key: string, fresh: Record<string, RegistryValue>) {
    const path = find(fullKey(key)) ?? fullKey(key);
    machine.change(({ registry }) => {
      const values = registry[path] ?? {};
      for (const [name, value] of Object.entries(fresh)) values[nameIn(values, name) ?? name] = value;
      registry[path] = values;
    });
  }

  function remove(key: string, name?: string): boolean {
    const path = fullKey(key);
    const hit =
      name === undefined
        ? Object.keys(keys()).filter(known => same(known, path) || isBelow(known, path))
        : [find(path) ?? ''].filter(known => nameIn(keys()[known] ?? {}, name) !== undefined);
    if (hit.length === 0) return false;
    machine.change(({ registry }) => {
      for (const known of hit) {
        if (name === undefined) delete registry[known];
        else delete registry[known]?.[nameIn(registry[known] ?? {}, name) ?? ''];
      }
    });
    return true;
  }

  /** Every key below, with those that exist only because something lies below them. */
  function below(path: string): string[] {
    const inside = Object.keys(keys()).filter(key => isBelow(key, path));
    const found = new Map(inside.map(key => [key.toLowerCase(), key]));
    for (const names of inside.map(key => key.split('\\'))) {
      for (let depth = path.split('\\').length + 1; depth < names.length; depth++) {
        const parent = names.slice(0, depth).join('\\');
        if (!found.has(parent.toLowerCase())) found.set(parent.toLowerCase(), parent);
      }
    }
    return [...found.values()].sort(byPath);
  }

  function query(path: string, name: string | undefined, deep: boolean): string | null {
    const registry = keys();
    const depth = path.split('\\').length;
    const inside = below(path);
    const known = find(path) ?? inside[0]?.split('\\').slice(0, depth).join('\\');
    if (!known) return null;
    const values = Object.entries(registry[known] ?? {});
    if (name !== undefined) {
      const value = values.find(([key]) => same(key, name));
      return value ? ['', known, valueLine(value), '', ''].join('\r\n') : null;
    }
    const block = (key: string) => ['', key, ...Object.entries(registry[key] ?? {}).map(valueLine)];
    const own = values.length ? block(known) : [];
    if (deep) return [...own, ...inside.flatMap(block), '', ''].join('\r\n');
    const children = inside.filter(key => key.split('\\').length === depth + 1);
    return [...own, '', ...children, ''].join('\r\n');
  }

  const missing = {
    code: 1,
    stderr: 'ERROR: The system was unable to find the specified registry key or value.\r\n',
  };
  const done = { code: 0, stdout: 'The operation completed successfully.\r\n' };

  return {
    get: (key, name) => {
      const values = valuesOf(fullKey(key));
      return values[nameIn(values, name) ?? '']?.data;
    },
    set: (key, values) =>
      write(
        key,
        Object.fromEntries(
          Object.entries(values).map(([name, data]) => [
            name,
            typeof data === 'number' ? { type: 'REG_DWORD', data: dword(data) } : { type: 'REG_SZ', data },
          ]),
        ),
      ),
    remove,
    command([verb = '', key = '', ...rest]) {
      const option = (flag: string) => {
        const at = rest.findIndex(argument => same(argument, flag));
        return at < 0 ? undefined : (rest[at + 1] ?? '');
      };
      const has = (flag: string) => option(flag) !== undefined;
      const name = has('/ve') ? '' : option('/v');
      switch (verb.toLowerCase()) {
        case 'query': {
          const stdout = query(fullKey(key), name, has('/s'));
          return stdout === null ? missing : { code: 0, stdout };
        }
        case 'add': {
          const [type, data] = [(option('/t') ?? 'REG_SZ').toUpperCase(), option('/d') ?? ''];
          const value = { type, data: type === 'REG_DWORD' ? dword(data) : data };
          write(key, name === undefined ? {} : { [name]: value });
          return done;
        }
        case 'delete':
          return remove(key, name) ? done : missing;
        default:
          return { code: 1, stderr: 'ERROR: Invalid syntax.\r\nType "REG /?" for usage.\r\n' };
      }
    },
  };
}
