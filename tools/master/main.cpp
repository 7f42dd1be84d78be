// Packs the master data: master CONTENT SHEET
#include "Sheet.h"

int main(int count, char** arguments) { return RunSheetTool(count, arguments, MakeSheet); }
