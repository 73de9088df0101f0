// The player asks for help: what helpers have prepared for her takes its place, else their page opens.
#pragma once

void AskForHelp();
