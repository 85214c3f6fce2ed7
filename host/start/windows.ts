// The hub on Windows.
import { createWindowsPlatform } from '../../platform/windows/index.ts';
import { runHost } from './start.ts';

runHost(createWindowsPlatform);
