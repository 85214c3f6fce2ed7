// The hub on Windows.
import { createWindowsPlatform, showFailure } from '../../platform/windows/index.ts';
import { runHost } from './start.ts';

runHost(createWindowsPlatform, showFailure);
