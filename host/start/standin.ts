// The hub on any machine with Chromium. Its pretend PC lies beside the built application and stays.
import { join } from 'node:path';
import { createStandIn } from '../../platform/standin/index.ts';
import { startInternet } from '../../platform/standin/internet/index.ts';
import { runHost } from './start.ts';

const appDir = import.meta.dirname;
const pcFolder = join(appDir, '../.cache/pc');
const { url: internet } = await startInternet();
runHost(() => createStandIn({ appDir, pcFolder, internet, args: process.argv.slice(2) }));
